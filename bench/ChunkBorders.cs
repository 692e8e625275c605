using System.Runtime.InteropServices;
using Stage;
using VQ.Manager;
using VQScene.Divider;

namespace Bench;

/// <summary>
/// Runs back and forth across the chunk borders of a small and a large streamed map, without a window.
/// </summary>
internal static class ChunkBorders
{
    private const int ObjectsPerChunk = 100;
    private const int ChunkSize = 64;
    private const int Frames = 20_000;

    public static void Run()
    {
        Console.WriteLine(
            "| chunks | median frame | one in 100 | one in 1000 | longest | longest without a collection | managed memory | objects |"
        );
        Measure(4, report: false);
        // The large map goes first, so that both figures include what packing it leaves in the process's pools.
        Measure(32, report: true);
        Measure(4, report: true);
    }

    private static void Measure(int side, bool report)
    {
        using ArchiveGame game = new(Sources(side));
        StageObject.Instantiate(VQ_ResourceManager.LoadAsset<SceneObject>("Map")!);
        SceneNode hero = new SceneObject("Hero").Node;
        SceneDivider.EnableSceneDivider(hero);
        // With a camera, the median frame culls, sorts and submits the rocks in view. Without one it would do nothing.
        SceneNode eye = new SceneObject("Camera").AddComponent<Camera>().Node;
        eye.Parent = hero;
        eye.LocalPosition = new(-8f, 6f, 0f);
        eye.LocalRotation = Quaternion.Euler(25f, 90f, 0f);

        // The first frames load nine chunks, which a loading screen would hide.
        const int skipped = 15;
        double[] times = new double[Frames];
        double longestWithoutCollection = 0;
        for (int frame = 0; frame < Frames; frame++)
        {
            hero.Position = new(Maths.PingPong(frame + 96f, side * ChunkSize), 0f, 96f);
            int collections = GC.CollectionCount(0);
            double start = ThreadMicroseconds();
            game.Step();
            times[frame] = ThreadMicroseconds() - start;
            if (frame >= skipped && GC.CollectionCount(0) == collections)
                longestWithoutCollection = Math.Max(longestWithoutCollection, times[frame]);
        }
        hero.Position = new(96f, 0f, 96f);
        for (int frame = 0; frame < 60; frame++)
            game.Step();
        if (!report)
            return;
        double[] sorted = [.. times.Skip(skipped).Order()];
        Console.WriteLine(
            $"| {side} x {side} | {At(0.5):0} µs | {At(0.99):0} µs | {At(0.999):0} µs | {sorted[^1]:0} µs "
                + $"| {longestWithoutCollection:0} µs "
                + $"| {GC.GetTotalMemory(true) / 1e6:0.0} MB | {ObjectTable.OfType<StageObject>().Count} |"
        );

        double At(double share) => sorted[(int)(sorted.Length * share)];
    }

    private static IEnumerable<(string, string)> Sources(int side)
    {
        int[] ids = [.. Enumerable.Range(0, side * side)];
        yield return ("pack.json", """{ "archives": {} }""");
        yield return ("Rock.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Box" }] }""");
        yield return ("Stone.asset.json", """{ "class": "SceneMaterial", "Shader": "Stage/Lit" }""");
        yield return (
            "Map.template.json",
            $$"""{ "SceneDivider": { "m_MapSize": {{side * ChunkSize}}, "m_Chunks": [{{string.Join(',', ids.Select(Record))}}] } }"""
        );
        foreach (int id in ids)
            yield return (
                $"c{id}.scene.json",
                $$"""{ "objects": [{ "name": "c{{id}}", "children": [{{Rocks(id)}}] }] }"""
            );

        string Rocks(int id) =>
            string.Join(
                ',',
                Enumerable
                    .Range(0, ObjectsPerChunk)
                    .Select(i => Rock(id / side * ChunkSize + i / 10 * 6, id % side * ChunkSize + i % 10 * 6))
            );

        static string Rock(int x, int z) =>
            $$"""
                { "SceneNode": { "LocalPosition": [{{x}}, 0, {{z}}] }, "BoxCollider": {},
                  "MeshFilter": { "SharedMesh": "Rock" }, "MeshRenderer": { "SharedMaterials": ["Stone"] } }
                """;

        string Record(int id)
        {
            (int row, int column) = Math.DivRem(id, side);
            IEnumerable<int> wanted = ids.Where(other =>
                Math.Abs(other / side - row) <= 1 && Math.Abs(other % side - column) <= 1
            );
            (int x, int z) = (row * ChunkSize, column * ChunkSize);
            return $$"""
                { "m_ChunkName": "c{{id}}", "m_ChunkIndex": {{id}}, "m_UpdateArray": [{{string.Join(',', wanted)}}],
                  "m_PostionInfo": [{{x}}, {{x + ChunkSize}}, {{z}}, {{z + ChunkSize}}] }
                """;
        }
    }

    /// <summary>
    /// The processor time of this thread. A stepped host waits for the loading threads, which a real frame does not, so
    /// the wall clock would count their work too.
    /// </summary>
    internal static double ThreadMicroseconds()
    {
        const int threadClock = 3;
        _ = clock_gettime(threadClock, out TimeSpec time);
        return time.Seconds * 1e6 + time.Nanoseconds / 1e3;
    }

    private readonly record struct TimeSpec(long Seconds, long Nanoseconds);

    [DllImport("libc")]
    private static extern int clock_gettime(int clock, out TimeSpec time);
}
