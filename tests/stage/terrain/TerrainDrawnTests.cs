/*
 * Renders terrain and checks what reaches the screen: layers, weather, fog, detail levels and gaps
 * between chunks. Tests build a land and a camera, then compare single pixels, whole pictures or
 * the triangle count of the last frame. Data comes either from the packed valley of TerrainTests
 * or from height arrays made on the spot.
 */
using Stage;

namespace Stage.Tests;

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
        // Only the component goes and its object stays. The pixel that showed ground must change
        // with it.
        StageObject.DestroyNow(terrain);
        Assert.NotEqual(ground, Shot().GetPixel(20, 20));
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Error);
    }

    [Fact]
    public void Fog_rain_and_snow_change_the_ground()
    {
        Terrain terrain = new SceneObject("Land").AddComponent<Terrain>();
        terrain.Data = TerrainTests.PackValley(Folder);
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Node.Position = new(60, 14, 10);
        camera.Node.EulerAngles = new(12, 0, 0);
        // Takes a new picture at each call, so it shows the shader settings of that moment.
        Color Ground() => Shot().GetPixel(20, 20);
        Color dry = Ground();

        // The effects pile up, as none is switched off again: snow falls on wet ground and fog
        // covers both. Rain and snow are measured against the dry colour, so that must be taken
        // first.
        Shader.EnableKeyword("WEATHER_RAIN_ON");
        Shader.SetGlobalFloat("_GlobalWet", 1);
        Shader.SetGlobalVector("_RainPercentColor", new(0, 1, 0, 0));
        Assert.InRange(Ground().G / dry.G, 0.5f, 0.9f);

        Shader.EnableKeyword("WEATHER_SNOW_ON");
        Shader.SetGlobalFloat("_GlobalSnowStrength", 1);
        Shader.SetGlobalVector("_GlobalSnowRange", new(2, 0, 0, 1));
        Shader.SetGlobalVector("_GlobalSnowColor", new(1, 1, 1, 0));
        Assert.True(Ground().B > 2 * dry.B);

        RenderSettings.Fog = true;
        RenderSettings.FogColor = Color.Red;
        // The ground at this pixel is further away than 10 m, so nothing but the fog colour may
        // remain.
        RenderSettings.FogEndDistance = 10;
        AssertNear(Color.Red, Ground());
    }

    /// <summary>
    /// At full detail 32 * 32 cells would take 2048 triangles, while a flat chunk needs only 2. A
    /// low ridge costs triangles near the camera but not at 600 m. A painted line keeps its
    /// triangles even there.
    /// </summary>
    [Theory]
    [InlineData(0, false, 40, 2)]
    [InlineData(0.1f, false, 40, 374)] // a ridge
    [InlineData(0.1f, false, 600, 2)]
    [InlineData(0, true, 600, 190)] // a painted line, which a coarser level would smear
    public void A_chunk_has_only_the_triangles_that_can_be_seen(
        float bumps,
        bool painted,
        float distance,
        int triangles
    )
    {
        new SceneObject("Camera").AddComponent<Camera>().Node.Position = new(16, 5, -distance);
        Frames(1);
        // Counted before the land exists, so that subtracting it leaves the land's triangles
        // alone.
        int background = Host.Graphics.Stats.Triangles;
        // The column of each sample, row by row: 33 samples border 32 cells. Column 5 carries the
        // ridge or the paint.
        var columns = Enumerable.Range(0, 33 * 33).Select(i => i % 33);
        new SceneObject("Land").AddComponent<Terrain>().Data = new(
            new(32, 1, 32),
            32,
            [.. columns.Select(x => x == 5 ? 2 * bumps : 0)],
            [.. columns.Select(x => new Color32(0, (byte)(painted && x == 5 ? 255 : 0), 0, 0))]
        );

        Frames(1);

        Assert.Equal(triangles, Host.Graphics.Stats.Triangles - background);
    }

    [Fact]
    public void Ground_that_is_fine_only_in_places_has_no_cracks()
    {
        const int Cells = 85; // it ends within a chunk
        System.Random random = new(1);
        float[] heights =
        [
            .. Enumerable
                .Range(0, (Cells + 1) * (Cells + 1))
                .Select(_ => random.Next(9) == 0 ? random.NextSingle() : 0f),
        ];
        new SceneObject("Land").AddComponent<Terrain>().Data = new(new(Cells, 1, Cells), Cells, heights);
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        // The red background would shine through a gap, and the pixel count below looks for it.
        camera.ClearFlags = CameraClear.SolidColor;
        camera.BackgroundColor = Color.Red;
        camera.Node.Position = new(42, 18, 15);
        camera.Node.EulerAngles = new(60, 0, 0);

        Texture2D shot = Shot();

        Assert.Equal(0, shot.GetPixels().Count(pixel => pixel.R > 2 * pixel.G));
        // Full detail would be 2 * 85 * 85 = 14450 triangles. At least 1000 must be saved, or no
        // coarse areas would have been tested, and at least 1000 drawn.
        Assert.InRange(Host.Graphics.Stats.Triangles, 1000, 2 * Cells * Cells - 1000);
    }

    [Fact]
    public void Scripts_on_the_terrains_object_are_not_notified_for_each_chunk()
    {
        SceneObject land = new("Land");
        // 64 cells need 65 samples a side.
        land.AddComponent<Terrain>().Data = new(new(64, 1, 64), 64, new float[65 * 65]);
        Watcher watcher = land.AddComponent<Watcher>();
        new SceneObject("Camera").AddComponent<Camera>().Node.Position = new(32, 2, 0);

        Frames(2);

        Assert.Equal(0, watcher.Notices);
    }

    /// <summary>
    /// Counts the visibility calls that reach a script on the terrain's own object.
    /// </summary>
    private sealed class Watcher : ScriptComponent
    {
        public int Notices { get; private set; }

        protected override void WhenVisible() => Notices++;
    }
}
