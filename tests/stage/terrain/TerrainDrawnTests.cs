using Stage;

namespace Tests;

public sealed class TerrainDrawnTests : DrawnTest
{
    [Fact]
    public void A_valley_shows_its_layers_and_goes_with_its_component()
    {
        Terrain terrain = new SceneObject("Land").AddComponent<Terrain>();
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Shadows = LightShadows.Soft;
        sun.Node.EulerAngles = new(35, 70, 0);
        terrain.Data = TerrainTests.PackValley(Folder);
        terrain.Node.Position = new(-60, 0, -10);
        camera.Node.Position = new(0, 14, 0);
        camera.Node.EulerAngles = new(12, 0, 0);

        AssertLooksLike("valley", Shot());

        Color ground = Shot().GetPixel(20, 20);
        StageObject.DestroyNow(terrain);
        Assert.NotEqual(ground, Shot().GetPixel(20, 20));
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Error);
    }
}
