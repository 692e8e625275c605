using Stage;

namespace Tests;

public sealed class ShadersAndCamerasTests : HostTest
{
    [Fact]
    public void Values_read_back_as_they_were_sent_and_copies_go_their_own_way()
    {
        Shader.SetGlobalColor("_FogColor", new(0.5f, 0.25f, 1, 1));
        Assert.Equal(new Vector4(0.5f, 0.25f, 1, 1), Shader.GetGlobalVector("_FogColor"));
        Shader.EnableKeyword("RAIN");
        Assert.True(Shader.IsKeywordEnabled("RAIN"));

        SceneMaterial material = new(Shader.Find("Stage/Unlit")!);
        Assert.Equal(Color.White, material.Color); // as the shader declares it
        Assert.Equal(Vector2.One, material.GetTextureScale("_MainTex"));
        material.SetFloat("_Undeclared", 3);
        material.EnableKeyword("A");
        SceneMaterial copy = new(material);
        copy.SetFloat("_Undeclared", 4);
        copy.DisableKeyword("A");
        Assert.Equal((3f, 4f, true, false), (material.GetFloat("_Undeclared"), copy.GetFloat("_Undeclared"), material.IsKeywordEnabled("A"), copy.IsKeywordEnabled("A")));
        Assert.False(material.HasProperty("_Undeclared"));
    }

    [Fact]
    public void A_renderers_block_and_own_materials_leave_the_shared_ones_alone()
    {
        SceneMaterial shared = new(Shader.Find("Stage/Unlit")!);
        MeshRenderer renderer = new SceneObject("Mesh").AddComponent<MeshRenderer>();
        renderer.SharedMaterials = [shared, shared];
        PropertyBlock block = new();
        block.SetFloat("_A", 1);
        renderer.SetPropertyBlock(block);
        block.SetFloat("_A", 2);
        renderer.GetPropertyBlock(block);
        Assert.Equal(1, block.GetFloat("_A"));

        SceneMaterial own = renderer.Material!;
        own.Color = Color.Red;
        Assert.Same(own, renderer.Materials[0]);
        Assert.Equal(Color.White, shared.Color);
        renderer.SharedMaterials = [shared];
        Assert.Same(shared, renderer.SharedMaterial);
    }

    [Theory]
    [InlineData(false, 4f / 3f)]
    [InlineData(true, 20f / 9f)]
    public void Points_go_to_the_screen_and_back(bool orthographic, float aspect)
    {
        Host.Graphics.Resize((int)(900 * aspect), 900);
        Camera camera = new SceneObject("Camera") { Tag = "MainCamera" }.AddComponent<Camera>();
        camera.Orthographic = orthographic;
        camera.Node.Position = new(1, 2, 3);
        camera.Node.EulerAngles = new(20, 130, 0);
        Vector3 ahead = camera.Node.TransformPoint(new(0.5f, 0.25f, 10));

        Vector3 screen = Camera.Main!.WorldToScreenPoint(ahead);
        Assert.Equal(10, screen.Z, 3);
        Assert.True(screen.X > camera.PixelWidth / 2f && screen.Y > 450);
        Assert.True(Vector3.Distance(ahead, camera.ScreenToWorldPoint(screen)) < 0.01f);
        Ray ray = camera.ScreenPointToRay(screen);
        Assert.True(Vector3.ProjectOnPlane(ahead - ray.Origin, ray.Direction).Length < 0.01f);
        Assert.True(camera.WorldToScreenPoint(camera.Node.TransformPoint(new(0, 0, -5))).Z < 0);
    }

    [Fact]
    public void Pictures_keep_their_pixels_through_a_file_and_wrap_as_told()
    {
        Texture2D texture = new(3, 2);
        texture.SetPixel(0, 0, Color.Red);
        texture.SetPixel(2, 1, new(0, 0, 1, 0.5f));
        Assert.True(Texture2D.TryDecode(texture.EncodeToPng(), out Texture2D? read));
        Assert.Equal(texture.GetPixels32(), read!.GetPixels32());
        Assert.Equal(Color.Red, read.GetPixel(-3, 2));
        read.WrapMode = TextureWrap.Clamp;
        Assert.Equal(Color.Red, read.GetPixel(-3, -2));
        Assert.False(Texture2D.TryDecode([1, 2, 3], out _));
    }
}
