/*
 * Measures loading, running and closing a generated scene at 2,000 and at 20,000 objects, and
 * prints a table row for each. Measure builds a game from Sources, loads the scene through its
 * archive, times the frames and then replaces the scene with an empty one. Time counts only the
 * calling thread's processor time, so waiting and work on other threads do not show.
 */
using Stage;
using Stage.Scenes;
using VQ.AB;

namespace Bench;

/// <summary>
/// Loads a scene in which every mesh and every material has an archive of its own, and runs frames in it, with hills and
/// the sun's shadows but without a window. What grows faster than the scene shows between its rows.
/// </summary>
internal static class LargeScene
{
    private const int Objects = 20_000;
    private const int ObjectsPerArchive = 2;
    private const float Size = 2000f;

    public static void Run()
    {
        Console.WriteLine("| objects | archives | loading | a frame | closing |");
        Measure(Objects / 10, report: false); // compiles the code
        Measure(Objects / 10, report: true);
        Measure(Objects, report: true);
    }

    private static void Measure(int objects, bool report)
    {
        using ArchiveGame game = new(Sources(objects));
        VQ_BundleLoader loader = new();
        loader.Init();
        double loading = Time(() =>
        {
            loader.LoadArchive("vale", isScene: true);
            SceneManager.LoadScene("Vale");
            game.Step();
        });
        // Counted here because the closing step unloads the archives.
        int archives = AssetArchive.GetAllLoaded().Length;
        // One untimed step keeps work left over from loading out of the frame times.
        game.Step();
        const int frames = 50;
        // The fastest of 50 frames is the one least disturbed by collections and other noise.
        double frame = Enumerable.Range(0, frames).Min(_ => Time(game.Step));
        double closing = Time(() =>
        {
            SceneManager.LoadScene("Nothing");
            game.Step();
            AssetArchive.UnloadAll(true);
        });
        if (report)
            Console.WriteLine($"| {objects} | {archives} | {loading:0} ms | {frame:0.0} ms | {closing:0} ms |");
    }

    /// <summary>Returns the milliseconds of processor time that the main thread takes.</summary>
    private static double Time(Action work)
    {
        double start = ChunkBorders.ThreadMicroseconds();
        work();
        return (ChunkBorders.ThreadMicroseconds() - start) / 1000;
    }

    /// <summary>
    /// Half the archives hold meshes and half materials. For 20,000 objects that is 5,000 of each,
    /// and every pair serves four objects.
    /// </summary>
    private static IEnumerable<(string, string)> Sources(int objects)
    {
        // The fixed seed gives the same scene in each run, as long as the order of the draws below
        // stays the same.
        Random random = new(1);
        yield return ("pack.json", """{ "archives": {} }""");
        yield return ("Nothing.scene.json", """{ "objects": [] }""");
        for (int i = 0; i < objects / ObjectsPerArchive / 2; i++)
        {
            yield return ($"Rock{i}.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Box" }] }""");
            yield return ($"Stone{i}.asset.json", """{ "class": "SceneMaterial", "Shader": "Stage/Lit" }""");
        }
        // This query is lazy: its random numbers are drawn when string.Join reads it, before those
        // of the rocks. Reading it a second time would give other hills.
        IEnumerable<string> hills = Enumerable
            .Range(0, 400)
            .Select(_ => $$"""{ "Hill": [{{Place()}}, {{Place()}}], "Radius": 150, "Height": 25 }""");
        yield return (
            "Hills.asset.json",
            $$"""
            { "class": "TerrainData", "Size": [{{Size}}, 300, {{Size}}], "Cells": 1280, "Strokes": [{{string.Join(
                ',',
                hills
            )}}] }
            """
        );
        // The remainder wraps round the pairs: of 20,000 objects, number 5,000 uses Rock0 and
        // Stone0 again.
        IEnumerable<string> rocks = Enumerable
            .Range(0, objects)
            .Select(i => i % (objects / ObjectsPerArchive / 2))
            .Select(i =>
                $$"""
                    { "SceneNode": { "LocalPosition": [{{Place()}}, {{random.Next(150)}}, {{Place()}}] },
                      "MeshFilter": { "SharedMesh": "Rock{{i}}" }, "MeshRenderer": { "SharedMaterials": ["Stone{{i}}"] } }
                    """
            );
        yield return (
            "Vale.scene.json",
            $$"""
            { "objects": [
              { "Terrain": { "Data": "Hills" } },
              { "SceneNode": { "LocalPosition": [1000, 200, 0], "LocalRotation": [10, 0, 0] }, "Camera": { "FarClip": 2000 } },
              { "SceneNode": { "LocalRotation": [20, 30, 0] }, "Light": { "Type": "Directional", "Shadows": "Soft" } },
              {{string.Join(',', rocks)}}
            ] }
            """
        );

        // Whole numbers from 0 to 1999, so everything placed lies within the terrain's size.
        int Place() => random.Next((int)Size);
    }
}
