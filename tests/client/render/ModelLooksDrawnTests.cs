using QualityX;
using Stage;
using Stage.Content;
using Stage.Scenes;

namespace Client.Tests;

/// <summary>
/// A grey figure on a white floor, seen from above and in front, with the sun behind the camera's right.
/// </summary>
public sealed class ModelLooksDrawnTests : GameTest
{
    private static readonly (string, string)[] Sources =
    [
        ("paint.asset.json", """{ "class": "SceneMaterial", "Shader": "Stage/Lit" }"""),
        ("floor.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Plane", "Size": [30, 0, 30] }] }"""),
        (
            "figure.asset.json",
            """{ "class": "Mesh", "Shapes": [{ "Shape": "Capsule", "Size": [0.5, 1.8, 0.5], "Color": "#4060c0" }] }"""
        ),
        (
            "Floor.scene.json",
            """
            { "objects": [
              { "tag": "MainCamera", "SceneNode": { "LocalPosition": [0, 4, -3], "LocalRotation": [45, 0, 0] }, "Camera": {}, "CameraData": {} },
              { "Camera": { "CullingMask": 32, "ClearFlags": "Depth", "Depth": 10 }, "CameraData": { "uiRenderType": "UI" } },
              { "SceneNode": { "LocalRotation": [50, -90, 0] }, "Light": { "Type": "Directional", "Shadows": "Soft" } },
              { "layer": "Ground", "MeshFilter": { "SharedMesh": "floor" }, "MeshRenderer": { "SharedMaterials": ["paint"] } },
              { "name": "Figure", "layer": "Player", "MeshFilter": { "SharedMesh": "figure" }, "MeshRenderer": { "SharedMaterials": ["paint"] },
                "children": [{ "template": "shadows/BlobShadow" }] } ] }
            """
        ),
    ];

    private readonly SceneObject figure;

    public ModelLooksDrawnTests()
        : base((480, 270), Sources)
    {
        OrxPostProcess.ScreenEffects.Install();
        SceneManager.LoadScene("Floor");
        Frames(2);
        figure = SceneObject.Find("Figure")!;
    }

    private static float LightAt(Texture2D shot, Vector3 place)
    {
        Vector3 pixel = Camera.Main!.WorldToScreenPoint(place);
        return shot.GetPixel((int)pixel.X, (int)pixel.Y).G;
    }

    [Fact]
    public void At_every_tier_the_figure_has_either_its_real_shadow_or_a_blob()
    {
        foreach (int tier in new[] { 0, 1, 2, 3, 2, 1, 0 })
        {
            QualitySettingX.Instance.SetGlobalQuality(tier);
            Texture2D shot = Shot();
            float lit = LightAt(shot, new(2, 0, 0)) - 0.08f;
            Assert.Equal(
                (tier < 3, tier == 3),
                (LightAt(shot, new(-1, 0, 0)) < lit, LightAt(shot, new(0.3f, 0.08f, -0.15f)) < lit)
            );
        }
    }

    [Fact]
    public void A_projector_throws_the_players_shape_on_the_ground_and_leaves_nothing_behind()
    {
        QualitySettingX.Instance.SetGlobalQuality(3);
        Color32[] before = Shot().GetPixels32();
        SceneObject projector = StageObject.Instantiate(
            PackagedResources.Load<SceneObject>("shadows/PlayerShadow")!,
            figure.Node
        );
        projector.Node.LocalPosition = new(-4, 3, 0);
        projector.Node.LocalEulerAngles = new(35, 90, 0);
        Texture2D shot = Shot();
        Assert.True(LightAt(shot, new(1.5f, 0, 0)) < LightAt(shot, new(-1.5f, 0, 0)) - 0.15f);
        Assert.Equal(LightAt(shot, new(-1.5f, 0, 1)), LightAt(shot, new(1.5f, 0, 1)), 0.05f);
        StageObject.Destroy(projector.GetComponent<ShadowProjector>());
        Frames(1);
        Assert.Equal(before, Shot().GetPixels32());
    }

    [Fact]
    public void An_outline_keeps_its_first_colour_and_closing_it_gives_the_picture_back()
    {
        Color32[] before = Shot().GetPixels32();
        var outline = figure.AddComponent<RenderOutlineController>();
        outline.OpenOutline(Color.Red, 12);
        outline.CloseOutline();
        outline.OpenOutline(Color.Green, 12);
        outline.OpenOutline(Color.Green, 12);
        Assert.Equal(2, figure.GetComponent<Renderer>()!.SharedMaterials.Length);
        Assert.InRange(Shot().GetPixels32().Count(pixel => pixel is { R: > 240, G: < 20 }), 200, 3000);
        outline.CloseOutline();
        Assert.Equal(before, Shot().GetPixels32());
        outline.OpenOutline(Color.Green, 12);
        StageObject.DestroyNow(outline);
        Assert.Equal(before, Shot().GetPixels32());
    }

    [Fact]
    public void The_outline_and_the_blob_shadow_fade_with_their_model()
    {
        QualitySettingX.Instance.SetGlobalQuality(3);
        figure.SetActive(false);
        Color32[] empty = Shot().GetPixels32();
        figure.SetActive(true);
        var outline = figure.AddComponent<RenderOutlineController>();
        outline.OpenOutline(Color.Red, 12);
        Color32[] outlined = Shot().GetPixels32();
        outline.CloseOutline();

        var fade = figure.AddComponent<RenderCrossFadeController>();
        fade.StartRenderFade(100, true);
        outline.OpenOutline(Color.Red, 12);
        Assert.Equal(empty, Shot().GetPixels32());

        outline.CloseOutline();
        fade.StopRenderFade();
        outline.OpenOutline(Color.Red, 12);
        Assert.Equal(outlined, Shot().GetPixels32());
    }

    [Fact]
    public void A_dissolve_spreads_in_patches_of_the_built_in_noise()
    {
        var fade = figure.AddComponent<RenderCrossFadeController>();
        fade.m_FadeTexture = new(1, 1);
        fade.m_FadeTexture.SetPixel(0, 0, Color.Red);
        fade.m_FadeTexture.Apply();
        fade.m_FadeDissolveEdgeInColor = Color.Yellow;
        fade.StartRenderTextureFade(1, true);
        Frames(25);
        int halfWay = RedPixels();
        Frames(30);
        Assert.InRange(halfWay / (float)RedPixels(), 0.15f, 0.85f);

        int RedPixels() => Shot().GetPixels32().Count(pixel => pixel is { R: > 30, G: < 20 });
    }

    [Fact]
    public void A_warm_up_does_not_show()
    {
        Color32[] before = Shot().GetPixels32();
        figure.AddComponent<PreWarmupShaderController>().m_FromCam = Camera.Main;
        Assert.Equal(before, Shot().GetPixels32());
    }

    [Fact]
    public void A_ghost_is_drawn_only_on_its_layer_and_hides_those_behind_it()
    {
        figure.GetComponent<Renderer>()!.SharedMaterials =
        [
            new(Shader.Find("Stage/MotionShadow")!) { Color = Color.Red },
        ];
        float floor = LightAt(Shot(), new(0, 1.2f, 0));
        figure.Layer = Layers.NameToLayer("MotionShadow");
        float ghost = LightAt(Shot(), new(0, 1.2f, 0));
        Assert.InRange(ghost, 0.2f, floor - 0.1f);
        StageObject.Instantiate(figure, new(0, 0, 0.2f), Quaternion.Identity);
        Assert.Equal(ghost, LightAt(Shot(), new(0, 1.2f, 0)), 0.01f);
    }
}
