using Packer;
using Stage;
using Stage.Navigation;
using Stage.Scenes;

namespace Stage.Tests;

/// <summary>The packer's bake of a scene.</summary>
public sealed class NavBakeTests() : HostTest(Packed.Value)
{
    private static readonly (string Path, string Text)[] Files =
    [
        (
            "land.asset.json",
            """{ "class": "TerrainData", "Size": [40, 5, 40], "Cells": 8, "Layers": [{ "Texture": "dirt" }] }"""
        ),
        ("scripts/Main.lua", "print(1)"),
        ("dirt.picture.json", """{ "Size": [4, 4], "Shapes": [] }"""),
        ("crate.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Box", "Size": [4, 6, 4] }] }"""),
        ("CampMesh.asset.json", """{ "class": "NavMeshData", "Scene": "Camp", "Layers": ["Default", "Ground"] }"""),
        (
            "Roads.asset.json",
            """{ "class": "NavMeshData", "Scene": "Camp", "Agent": "Humanoid_Road", "OnlyAreas": ["Walkable"] }"""
        ),
        ("maps/Camp.asset.json", """{ "class": "NavMeshData", "Scene": "Camp", "AsText": true }"""),
        (
            "Camp.scene.json",
            """
            { "objects": [
              { "name": "Land", "layer": "Ground", "Terrain": { "Data": "land" }, "TerrainCollider": { "Data": "land" } },
              { "name": "Paths", "NavSurface": [{ "Data": "CampMesh" }, { "Data": "Roads" }] },
              { "name": "Guard", "SceneNode": { "LocalPosition": [2, 0, 5] }, "NavAgent": { "Speed": 6 }, "CapsuleCollider": {} },
              { "SceneNode": { "LocalPosition": [10, 0, 0], "LocalScale": [2, 2, 2] }, "children": [
                { "BoxCollider": { "Center": [0, 0, 2.5], "Size": [2, 3, 2] } },
                { "SphereCollider": { "Center": [0, 0, 7.5], "Radius": 1 } },
                { "CapsuleCollider": { "Center": [0, 0, 12.5], "Radius": 1, "Height": 4, "Direction": 2 } } ] },
              { "SceneNode": { "LocalPosition": [20, 0, 5] }, "MeshFilter": { "SharedMesh": "crate" }, "MeshCollider": { "Convex": true } },
              { "SceneNode": { "LocalPosition": [20, 0, 15], "LocalScale": [-1, 1, 1] }, "MeshCollider": { "SharedMesh": "crate" } },
              { "SceneNode": { "LocalPosition": [20, 0, 25], "LocalScale": [-1, 1, 1] }, "children": [
                { "SceneNode": { "LocalRotation": [0, 45, 0] }, "BoxCollider": { "Size": [3, 6, 7] } } ] },
              { "BoxCollider": { "Center": [30, 0, 5], "Size": [4, 6, 4], "IsTrigger": true } },
              { "layer": "Npc", "BoxCollider": { "Center": [30, 0, 15], "Size": [4, 6, 4] } },
              { "RigidBody": { "IsKinematic": true }, "children": [{ "BoxCollider": { "Center": [30, 0, 25], "Size": [4, 6, 4] } }] },
              { "NavArea": { "Center": [20, 0, 35], "Size": [40, 2, 4], "Flags": 4 } } ] }
            """
        ),
    ];

    private static readonly Lazy<string> Packed = new(() => ContentTests.Pack(Files));

    private void LoadCamp()
    {
        SceneManager.LoadScene("Camp");
        Frames(1);
    }

    [Theory]
    [InlineData(10, 5, 3)] // a box
    [InlineData(10, 15, 2)] // a sphere
    [InlineData(10, 26.5f, 2)] // a lying capsule
    [InlineData(20, 5, 6)] // a convex mesh, taken from the filter
    [InlineData(18.5f, 26.5f, 3)] // a rotated box below a mirrored parent
    [InlineData(2, 5, 0)] // an agent
    [InlineData(30, 5, 0)] // a trigger
    [InlineData(30, 15, 0)] // another layer
    [InlineData(30, 25, 0)] // a body
    public void Static_colliders_are_walked_on_and_have_no_floor_inside(float x, float z, float height)
    {
        LoadCamp();

        Assert.True(NavMesh.SamplePosition(new(x, height, z), out _, 0.1f, -1));
        Assert.Equal(height == 0, NavMesh.SamplePosition(new(x, 0, z), out _, 0.1f, -1));
        Assert.Empty(Log);
    }

    [Fact]
    public void One_scene_gives_a_mesh_for_agents_a_road_mesh_and_the_path_librarys_file()
    {
        LoadCamp();
        NavAgent guard = SceneObject.Find("Guard")!.GetComponent<NavAgent>()!;
        Assert.True(guard.SetDestination(new(25, 0, 5)));
        Frames(300);
        Assert.Equal(25, guard.Node.Position.X, 0.02f);
        Assert.True(NavMesh.SamplePosition(new(20, 6, 15), out _, 0.1f, -1), "a mirrored mesh keeps its top");

        NavFilter roads = new() { AgentTypeId = NavMesh.GetAgentTypeId("Humanoid_Road"), AreaMask = 1 };
        Assert.True(NavMesh.SamplePosition(new(5, 0, 5), out NavHit hit, 100, roads));
        Assert.Equal(new Vector3(5, 0, 33.5f), hit.Position);

        Assert.True(PathFinding.LoadNavData(PackagedResources.Load<TextAsset>("maps/navmesh_Camp")!.Bytes));
        Assert.Equal((true, false), (PathFinding.IsWalkable([35, 0, 5], 4), PathFinding.IsWalkable([5, 0, 5], 4)));
    }

    [Theory]
    [InlineData("scripts/Main.lua", "1", "22", 0)]
    [InlineData("Camp.scene.json", "\"objects\": [", "\"objects\": [{ \"BoxCollider\": {} },", 4)]
    [InlineData("dirt.picture.json", "[4, 4]", "[8, 8]", 1)]
    [InlineData("crate.asset.json", "[4, 6, 4]", "[3, 6, 3]", 4)]
    public void Meshes_are_baked_again_only_when_their_geometry_changes(
        string path,
        string old,
        string changed,
        int compiled
    )
    {
        DateTime longAgo = new(2000, 1, 1);
        ContentTests.PackInto(Folder, Files);
        Pack();
        foreach (string entry in Directory.GetFiles(Folder + "/cache"))
            File.SetLastWriteTime(entry, longAgo);

        File.WriteAllText(
            $"{Folder}/source/{path}",
            Files.Single(file => file.Path == path).Text.Replace(old, changed)
        );
        Pack();

        Assert.Equal(
            compiled,
            Directory.GetFiles(Folder + "/cache").Count(entry => File.GetLastWriteTime(entry) != longAgo)
        );

        void Pack() => Assert.Empty(ContentPacker.Pack([Folder + "/source"], Folder + "/cached", Folder + "/cache"));
    }

    [Theory]
    [InlineData(""" "Scene": "Town" """, "no scene \"Town\"")]
    [InlineData(""" "Scene": "Camp", "Layers": ["Grund"] """, "no layer \"Grund\"")]
    [InlineData(""" "Scene": "Camp", "Layers": ["UI"] """, "no geometry")]
    [InlineData(""" "Scene": "Camp", "Cell": 0 """, "\"Cell\"")]
    [InlineData(""" "Scene": "Camp", "OnlyAreas": ["Lava"] """, "no area \"Lava\"")]
    [InlineData(""" "Scene": "Camp", "Radius": 30 """, "Nothing in the scene is walkable")]
    public void The_packer_names_what_is_wrong(string fields, string message)
    {
        var errors = ContentTests.PackInto(
            Folder,
            [.. Files, ("Bad.asset.json", $$"""{ "class": "NavMeshData", {{fields}} }""")]
        );

        Assert.Contains(message, Assert.Single(errors).Message);
    }
}
