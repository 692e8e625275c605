/*
 * Checks the water surfaces' refraction and light. The constructor makes the viewing camera and
 * counts the renders of the refraction camera through Camera.DidRender; AddWater builds a surface
 * and returns its material, in which the tests look up keywords, textures and light values.
 * Quality level 2 turns refraction on and level 1 turns it off, so the refraction tests switch the
 * level after adding the water and before running frames.
 */
using Stage;
using Zembrano;

namespace Client.Tests;

public sealed class WaterTests : HostTest
{
    /// <summary>
    /// Ends in the name of the camera made in the constructor; the two have to change together.
    /// </summary>
    private const string Refractor = "_ReflectionCamera_Eye";
    private readonly Camera eye;
    private int refractions;

    public WaterTests()
    {
        eye = new SceneObject("Eye").AddComponent<Camera>();
        Camera.DidRender += camera => refractions += camera.Name == Refractor ? 1 : 0;
    }

    /// <summary>
    /// A mask of 0 refracts nothing. Equal masks share one render per frame and different ones take
    /// one each, so masks 1 and 3 give 6 in three frames.
    /// </summary>
    [Theory]
    [InlineData(2, -1, -1, 1)] // the surfaces are on a layer that they refract, which must not recurse
    [InlineData(2, 1, 3, 2)]
    [InlineData(2, 0, 0, 0)]
    [InlineData(1, 1, 1, 0)]
    public void Surfaces_share_one_refraction_for_each_mask(int level, int firstMask, int secondMask, int renders)
    {
        SceneMaterial first = AddWater(firstMask);
        SceneMaterial second = AddWater(secondMask);
        QualityManager.Instance.Switch(level);
        Frames(3);
        Assert.Equal(renders * 3, refractions);
        Assert.Equal([renders > 0 ? "RefractionOn" : "RefractionOff"], first.Keywords);
        // Holds for two different masks as well: there are two renders but one texture.
        Assert.Same(first.GetTexture("_RefractionTex"), second.GetTexture("_RefractionTex"));
    }

    [Fact]
    public void The_refraction_follows_the_camera_and_the_window_and_goes_with_the_level()
    {
        SceneMaterial water = AddWater(-1);
        QualityManager.Instance.Switch(2);
        Frames(1);
        eye.Node.Position = new(0, 1, -2);
        Host.Graphics.Resize(400, 400);
        Frames(1);
        Camera refractor = Assert.Single(StageObject.FindAll<Camera>(true), camera => camera != eye);
        // A square window gives aspect 1. The mask -1 asks for all layers, and layer 4 (bit 16) is
        // taken out.
        Assert.Equal((eye.Node.Position, 1f, ~16), (refractor.Node.Position, refractor.Aspect, refractor.CullingMask));
        Assert.Equal(400, water.GetTexture("_RefractionTex")!.Width);
        QualityManager.Instance.Switch(1);
        // No frame runs in between: switching the level destroys the camera at once.
        Assert.True(refractor == null);
    }

    /// <summary>
    /// A directional light gives the direction towards it, with w = 0; a point light gives its
    /// position, with w = 1.
    /// </summary>
    [Theory]
    [InlineData(LightType.Directional, 0, 0, -1, 0)]
    [InlineData(LightType.Point, 1, 2, 3, 1)]
    public void The_water_light_is_found_by_name(LightType type, float x, float y, float z, float w)
    {
        Light light = new SceneObject("Water Light").AddComponent<Light>();
        (light.Type, light.Range, light.Color, light.Node.Position) = (type, 4f, Color.Red, new(1, 2, 3));
        SceneMaterial water = AddWater(0);
        Assert.Equal(new(x, y, z, w), water.GetVector("_LightDir"));
        Assert.Equal(Color.Red, water.GetColor("_LightColor"));
        Matrix4x4 matrix = water.GetMatrix(Shader.PropertyToId("_LightMatrix"));
        // Divides by the range of 4 and adds the light's position: (4 / 4 + 1, 0 + 2, 0 + 3).
        Assert.Equal(new(2, 2, 3), matrix.MultiplyPoint3x4(new(4, 0, 0)));
    }

    /// <summary>
    /// The surface stands 5 units along +Z, in front of a camera that is still at the origin.
    /// </summary>
    private static SceneMaterial AddWater(int mask)
    {
        SceneObject owner = new("Water");
        owner.Node.Position = new(0, 0, 5);
        owner.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad();
        MeshRenderer surface = owner.AddComponent<MeshRenderer>();
        surface.SharedMaterial = new(Shader.Find("Stage/Water")!);
        owner.AddComponent<WaterComponent>()._RefractionLayer = mask;
        return surface.SharedMaterial!;
    }
}
