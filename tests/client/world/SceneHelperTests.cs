/*
 * Puts scene helper components to work in a running host and checks the positions, materials,
 * meshes and files they leave behind. The constructor hands the base class a set of named text
 * assets, and the loader and terrain tests fetch theirs by name, such as "Props" or "Land"; the
 * others build their objects in code. A test sets up its components, calls them or runs a number
 * of frames, and then compares results. Frames matter where a component acts in its update, as the
 * material switches and the cameras do here, whereas loading, baking and mesh editing finish
 * within the call.
 */
using Stage;

namespace Client.Tests;

/// <summary>
/// The texts are chosen for their edge cases: the third object of Props.xml holds nothing but an
/// XML comment, which makes the load throw, and Hills has one hill of radius 4 around (12, 8) on
/// flat ground, with a second layer for slopes steeper than 35.
/// </summary>
public sealed class SceneHelperTests()
    : ArchiveTest(
        ("pack.json", """{ "archives": {} }"""),
        ("Crate.template.json", "{}"),
        ("Other.xml", """<Level><SceneObject AssetName="Crate"/></Level>"""),
        (
            "Props.xml",
            """
            <Scene>
              <SceneObject AssetName="Crate"><Transform x="1,000" y=" -2 " z="3e1"/><Size x="2" y="2" z="2"/></SceneObject>
              <Group><SceneObject AssetName="Crate"><Rotation x="0" y="90" z="0"/></SceneObject></Group>
              <SceneObject AssetName="Crate"><!-- This ends the load. --></SceneObject>
            </Scene>
            """
        ),
        (
            "Hills.asset.json",
            """
            { "class": "TerrainData", "Size": [16, 20, 16], "Cells": 16,
              "Strokes": [{ "Hill": [12, 8], "Radius": 4, "Height": 10 }],
              "Layers": [{ "Color": "#00ff00" }, { "Color": "#888888", "Steeper": 35 }] }
            """
        ),
        (
            "Land.template.json",
            """{ "Terrain": { "Data": "Hills" }, "FoliageKit": { "ControlSize": 16 }, "TerrainTools": { "Size": 16 } }"""
        )
    )
{
    /// <summary>
    /// Returns a new instance at each call, so Assert.Same can tell two materials apart although
    /// they share a shader.
    /// </summary>
    private static SceneMaterial NewMaterial() => new(Shader.Find("Stage/Lit")!);

    [Fact]
    public void Described_objects_take_what_they_omit_from_the_one_before()
    {
        var loader = new SceneObject("Props").AddComponent<LoadDynamicScene>();
        loader.Node.Position = Vector3.One;
        // This first load leaves a crate behind, and the two children expected below show that the
        // next load clears it.
        loader.DynamicLoading("Other");
        // The load fails only at the third object, so the two before it already exist and stay.
        // The second gives just a rotation, and takes position (1000, -2, 30) and scale 2 from the
        // first. The loader stands at (1, 1, 1), yet the expected positions are the bare numbers
        // of the XML.
        Assert.Throws<FormatException>(() => loader.DynamicLoading("Props"));
        Assert.Equal(
            [(new Vector3(1000, -2, 30), 0f, 2f), (new Vector3(1000, -2, 30), 90f, 2f)],
            loader.Node.Children.Select(node =>
                (node.Position, MathF.Round(node.EulerAngles.Y), MathF.Round(node.LocalScale.X))
            )
        );
    }

    [Fact]
    public void The_baked_control_map_gives_slopes_to_the_steep_layer()
    {
        var tools = StageObject.Instantiate(Resources.LoadAsset<SceneObject>("Land")!).GetComponent<TerrainTools>()!;
        tools.SaveControlPath = Folder + "/";
        tools.Handle();
        byte[] file = File.ReadAllBytes(Folder + "/Terrain_.tga");
        // Skips the 18 bytes of the TGA header, then reads four bytes per texel in rows of 16: (8,
        // 14) starts at 18 + 4 * 232 = 946.
        byte[] Texel(int x, int z) => file.AsSpan(18 + 4 * (z * 16 + x), 4).ToArray();

        // An uncompressed true-colour image (type 2), 16 by 16, with 32 bits per pixel.
        Assert.Equal([0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 16, 0, 16, 0, 32, 0], file[..18]);
        // TGA stores blue first, so this is pure red, the first layer, on the flat ground 7.2
        // units from the hill's centre. The texel below lies 2 units from the centre, on the
        // slope, and is pure green, the second layer.
        Assert.Equal([0, 0, 255, 0], Texel(8, 14));
        Assert.Equal([0, 255, 0, 0], Texel(14, 8));
    }

    [Fact]
    public void Moved_handles_reshape_the_collision_mesh()
    {
        var collider = new SceneObject("Floor").AddComponent<MeshCollider>();
        collider.Node.Position = new(5, 0, 0);
        Mesh mesh = collider.SharedMesh = Mesh.Quad();
        // Copies the vertices before the edit; the later comparison needs values that do not
        // change with the mesh.
        Vector3[] expected = [.. mesh.Vertices];
        var editor = new SceneObject("Editor").AddComponent<TerrainNavMeshConfig>();
        editor.Init(collider);
        // Handle 2 belongs to vertex 2. The collider stands at x = 5, so an offset wrongly carried
        // into the mesh would show in the vertices.
        editor.points[2].Position += Vector3.Up;
        expected[2] += Vector3.Up;
        Assert.Same(collider.Owner, editor.Save());
        Assert.Equal(expected, mesh.Vertices);
    }

    [Fact]
    public void The_scene_wide_switch_swaps_the_material_and_back()
    {
        var renderer = new SceneObject("Land").AddComponent<MeshRenderer>();
        SceneMaterial own = renderer.SharedMaterial = NewMaterial();
        SceneMaterial other = renderer.Owner.AddComponent<AreaTerrainController>().m_NewTerrainMat = NewMaterial();
        Frames(1);
        // The switch is static, and ending on false leaves it off when the test is done.
        foreach (bool on in new[] { true, false })
        {
            AreaTerrainController.EnableAreaTerrain(on);
            Frames(1);
            Assert.Same(on ? other : own, renderer.SharedMaterial);
        }
    }

    [Fact]
    public void A_distant_camera_gets_the_cheap_material()
    {
        SceneNode camera = new SceneObject("Camera", typeof(Camera)).Node;
        SceneObject land = new("Land");
        land.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad();
        var controller = land.AddComponent<TerrainOptimizationController>();
        Renderer renderer = controller.m_Renderer = land.AddComponent<MeshRenderer>();
        SceneMaterial own = renderer.SharedMaterial = NewMaterial();
        SceneMaterial cheap = controller.m_OptimizationMaterial = NewMaterial();

        (float, SceneNode?, SceneMaterial)[] steps =
        [
            (31, camera, cheap),
            (30, camera, own),
            (40, camera, cheap),
            (40, null, own),
        ];
        foreach (var (distance, followed, expected) in steps)
        {
            camera.Position = new(0, 0, -distance);
            TerrainOptimizationController.EnableTerrainOptimationController(followed);
            Frames(2);
            Assert.Same(expected, renderer.SharedMaterial);
        }
    }

    /// <summary>
    /// The box spans z from -3.5 to -2.5, and the camera stops at the face towards the target
    /// within one frame. In the second case the obstacle is a separate object that merely shares
    /// the target's name, which is enough to be ignored; the camera then has 100 frames to reach
    /// its full distance of 5.
    /// </summary>
    [Theory]
    [InlineData("Wall", 1, -2.5f)]
    [InlineData("Hero", 100, -5f)]
    public void The_orbit_camera_jumps_in_front_of_anything_but_its_target(string obstacle, int frames, float z)
    {
        new SceneObject(obstacle).AddComponent<BoxCollider>().Center = new(0, 0.5f, -3);
        var follow = new SceneObject("Camera").AddComponent<CameraFollow>();
        (follow.target, follow.distance) = (new SceneObject("Hero").Node, 5f);
        Frames(frames);
        Assert.InRange(Vector3.Distance(new(0, 0.55f, z), follow.Node.Position), 0f, 0.001f);
    }

    /// <summary>
    /// A yaw of 90 degrees makes the player face +X, so 4 behind and 3 above is (-4, 3, 0). Looking
    /// back at the origin gives (4, -3, 0) / 5, hence 0.8. The player is found by tag; without one
    /// the camera stays put and logs nothing.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_third_person_camera_settles_behind_the_player_if_there_is_one(bool hasPlayer)
    {
        new SceneObject("Hero") { Tag = hasPlayer ? "Player" : "Npc" }
            .Node
            .Rotation = Quaternion.Euler(0, 90, 0);
        var follow = new SceneObject("Camera").AddComponent<ThirdPersonCamera_ET>();
        (follow.distanceAway, follow.distanceUp, follow.smooth) = (4f, 3f, 10f);
        Log.Clear();
        Frames(60);
        Assert.InRange(Vector3.Distance(hasPlayer ? new(-4, 3, 0) : Vector3.Zero, follow.Node.Position), 0f, 0.001f);
        Assert.Equal(hasPlayer ? 0.8f : 0f, follow.Node.Forward.X, 2);
        Assert.Empty(Log);
    }
}
