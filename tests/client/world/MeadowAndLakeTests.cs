using System.Text.RegularExpressions;
using Packer;
using Stage;

namespace Client.Tests;

/// <summary>Packs and draws the example of the documentation.</summary>
public sealed class MeadowAndLakeTests : DrawnTest
{
    private static readonly string[] Examples = ExamplesOf("nature");
    private static readonly string Content = PackedContent.OfTexts(
        ("pack.json", """{ "archives": {} }"""),
        ("land/valley.asset.json", Examples[0]),
        ("land/heath.meadow.json", Examples[1]),
        ("land/pond.lake.json", Examples[2]),
        ("land/Land.template.json", Examples[3]),
        ("land/Sweep.template.json", Examples[4]),
        ("land/Sky.template.json", ExamplesOf("environment")[0]),
        ("land/bandX.picture.json", Examples[5]),
        ("land/bandZ.picture.json", Examples[5]),
        ("land/wood.scatter.json", Examples[6]),
        (
            "land/fir.asset.json",
            """{ "class": "Mesh", "Shapes": [{ "Shape": "Cone", "Sides": 4, "Size": [1, 4, 1] }] }"""
        ),
        ("land/paint.asset.json", """{ "class": "SceneMaterial", "Shader": "Stage/Lit" }""")
    );

    private readonly Terrain land;
    private readonly Camera eye;

    public MeadowAndLakeTests()
        : base(content: Content)
    {
        eye = new SceneObject("Eye").AddComponent<Camera>();
        land = Add("land/Land").GetComponent<Terrain>()!;
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Node.Rotation = Quaternion.Euler(44, -48, 0);
        eye.Node.Position = new(62, 9, 36);
        eye.Node.Rotation = Quaternion.Euler(25, 20, 0);
    }

    [Fact]
    public void Grass_stands_on_dry_ground_of_its_layer_and_is_culled_by_distance()
    {
        Vector3[] roots = [.. MeshesOf("heath").SelectMany(mesh => mesh.Vertices.Where((_, i) => mesh.Uv2[i].Z == 0f))];
        Assert.InRange(roots.Length / 2, 50_000, 120_000);
        Assert.DoesNotContain(roots, root => MathF.Abs(root.Y - land.SampleHeight(root)) > 0.001f || root.Y < 4.1f);
        Assert.DoesNotContain(roots, root => MathF.Abs(root.X - 51.5f) < 0.4f && root.Z is > 25f and < 35f);

        MeshRenderer[] patches = SceneObject.Find("heath")!.GetComponentsInChildren<MeshRenderer>();
        Frames(1);
        Assert.Contains(patches, patch => patch.IsVisible);
        eye.Node.Position -= eye.Node.Forward * 90f;
        Frames(1);
        Assert.DoesNotContain(patches, patch => patch.IsVisible);
    }

    [Fact]
    public void Trees_stand_on_dry_ground_off_the_road_and_the_clearing_and_share_a_few_meshes()
    {
        Vector3[] feet =
        [
            .. Add("land/wood").GetComponentsInChildren<CapsuleCollider>().Select(trunk => trunk.Center - Vector3.Up),
        ];
        Assert.InRange(feet.Length, 40, 150);
        Assert.DoesNotContain(feet, foot => MathF.Abs(foot.Y - land.SampleHeight(foot)) > 0.001f || foot.Y < 4.2f);
        Assert.DoesNotContain(feet, foot => MathF.Abs(foot.X - 51f) < 1.2f && foot.Z < 38f);
        Assert.DoesNotContain(feet, foot => float.Hypot(foot.X - 58f, foot.Z - 42f) < 8f);

        Assert.InRange(MeshesOf("wood").Count(), 2, 12);
        Vector3 tip = new(58, land.SampleHeight(new(58, 0, 42)) + 12f, 42);
        Assert.Contains(MeshesOf("wood").SelectMany(mesh => mesh.Vertices), point => (point - tip).Length < 0.01f);
    }

    [Fact]
    public void A_meadow_is_one_archive() =>
        Assert.Single(Directory.GetFiles(Path.Combine(Content, "files/AssetArchives"), "heath*"));

    [Fact]
    public void The_lake_ends_under_its_banks()
    {
        Mesh lake = Assert.Single(MeshesOf("pond"));
        Assert.InRange(lake.Uv.Max(uv => uv.X), 2f, 4f);
        foreach (var row in lake.Vertices.GroupBy(vertex => vertex.Z))
            Assert.True(land.SampleHeight(row.MinBy(v => v.X)) >= 4f && land.SampleHeight(row.MaxBy(v => v.X)) >= 4f);

        // An edge without a twin in the water would be a crack beside the larger triangles of open water.
        HashSet<(int From, int To)> edges = [.. lake.Triangles.Chunk(3).SelectMany(t => t.Zip([t[1], t[2], t[0]]))];
        Assert.DoesNotContain(edges, edge => !edges.Contains((edge.To, edge.From)) && lake.Uv[edge.From].X > 0f);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void The_scene_looks_the_same_with_and_without_refraction(int level)
    {
        land.GetComponentInChildren<WaterComponent>()!._RefractionLayer = Layers.GetMask("Ground");
        Zembrano.QualityManager.Instance.Switch(level);
        AssertLooksLike("meadow-and-lake", Shot());
    }

    [Fact]
    public void Wind_moves_the_grass_and_a_blast_flattens_it()
    {
        Color[] first = Foreground();
        Frames(20);
        Color[] later = Foreground();
        Assert.InRange(Changed(first, later), 0.1f, 1f);

        Time.Scale = 0f;
        Assert.Equal(0f, Changed(Foreground(), Foreground()));
        GrassInteraction.AddGrassAnimAreaS(eye.Node, Vector3.Zero, new(15, 15), 1f);
        Assert.InRange(Changed(later, Foreground()), 0.1f, 1f);
    }

    [Theory]
    [InlineData(ESystem.EWeatherType.Rain, 0.05f, 0.35f)]
    [InlineData(ESystem.EWeatherType.Snow, 0.5f, 0.9f)]
    public void Rain_and_snow_show_on_ground_and_grass_with_the_default_ramps(
        ESystem.EWeatherType weather,
        float leastBlue,
        float mostBlue
    )
    {
        Add("land/Sky");
        ESystemDriver.Instance!.StartWeatherFade((int)weather, 0, 0.3f, true);
        ESystemDriver.Instance.StartFogFade(0, true);
        Frames(1);
        Assert.InRange(Foreground().Average(pixel => pixel.B), leastBlue, mostBlue);
        SceneObject.Find("heath")!.SetActive(false);
        Assert.InRange(Foreground().Average(pixel => pixel.B), leastBlue, mostBlue);
    }

    [Fact]
    public void Rain_without_a_texture_of_ripples_looks_like_rain_without_ripples()
    {
        ESystem sky = Add("land/Sky").GetComponent<ESystem>()!;
        sky.UpdateWeather(ESystem.EWeatherType.Rain, 1f);
        Time.Scale = 0f;
        Frames(2);
        Color[] withoutTexture = Shot().GetPixels(0, 0, 320, 180);
        sky.m_RainNormalStrength = 0f;
        Assert.Equal(0f, Changed(withoutTexture, Shot().GetPixels(0, 0, 320, 180)));
    }

    [Fact]
    public void The_sweeping_light_passes_over_the_meadow()
    {
        eye.Node.Rotation = Quaternion.Euler(45, 90, 0);
        float before = Foreground().Average(pixel => pixel.G);
        SceneFlowLightingCtrl sweep = Add("land/Sweep").GetComponent<SceneFlowLightingCtrl>()!;
        sweep.PostiveDirMultiple = 20f;
        sweep.StartFlowLight(eye, null);
        float[] gains = [.. Enumerable.Range(0, 20).Select(_ => Foreground().Average(pixel => pixel.G) - before)];
        Assert.InRange(gains.Max(), 0.08f, 1f);
        Assert.InRange(MathF.Max(gains[0], gains[^1]), -0.02f, 0.02f);
    }

    [Theory]
    [InlineData("x.lake.json", """{ "Terrain": "valley", "At": [5, 5], "Level": 1 }""", "lower than \"Level\"")]
    [InlineData("x.lake.json", """{ "Terrain": "moon" }""", "no terrain \"moon\"")]
    [InlineData("x.meadow.json", """{ "Terrain": "valley", "Density": 20 }""", "at most")]
    [InlineData("x.meadow.json", """{ "Terrain": "valley", "Layer": 3 }""", "\"Layer\"")]
    [InlineData("x.meadow.json", """{ "Terrain": "valley", "Above": 99 }""", "No grass")]
    public void The_packer_says_what_is_wrong(string file, string text, string message)
    {
        string source = Path.Combine(Folder, "source");
        WholeFile.Write(Path.Combine(source, "valley.asset.json"), Examples[0]);
        WholeFile.Write(Path.Combine(source, file), text);
        Assert.Contains(message, Assert.Single(ContentPacker.Pack([source], Path.Combine(Folder, "out"))).Message);
    }

    private static string[] ExamplesOf(string page) =>
        [
            .. Regex
                .Matches(
                    File.ReadAllText(Repository.File($"docs/content/{page}.md")),
                    "```json(.*?)```",
                    RegexOptions.Singleline
                )
                .Select(match => match.Groups[1].Value),
        ];

    private static SceneObject Add(string template) =>
        StageObject.Instantiate(PackagedResources.Load<SceneObject>(template)!);

    private static IEnumerable<Mesh> MeshesOf(string name) =>
        SceneObject.Find(name)!.GetComponentsInChildren<MeshFilter>().Select(filter => filter.SharedMesh!);

    private static float Changed(Color[] a, Color[] b) =>
        a.Zip(b).Count(pair => MathF.Abs(pair.First.G - pair.Second.G) > 0.03f) / (float)a.Length;

    private Color[] Foreground() => Shot().GetPixels(0, 0, 320, 50);
}
