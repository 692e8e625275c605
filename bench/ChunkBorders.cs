using System.Runtime.InteropServices;
using Stage;
using VQ.Manager;
using VQScene.Divider;

namespace Bench;

/// <summary>Runs back and forth across the chunk borders of a small and a large streamed map, without a window.</summary>
internal static class ChunkBorders
{
    private const int ObjectsPerChunk = 100;
    private const int ChunkSize = 64;
    private const int Frames = 20_000;

    public static void Run()
    {
        Console.WriteLine("| chunks | median frame | one in 100 | one in 1000 | longest | managed memory | objects |");
        Measure(4, report: false);
        Measure(4, report: true);
        Measure(32, report: true);
    }

    private static void Measure(int side, bool report)
    {
        using ArchiveGame game = new(Sources(side));
        StageObject.Instantiate(VQ_ResourceManager.LoadAsset<SceneObject>("Map")!);
        SceneNode hero = new SceneObject("Hero").Node;
        SceneDivider.EnableSceneDivider(hero);

        // Five frames at the start load the first nine chunks at once, which a loading screen would hide.
        const int skipped = 5;
        double[] times = new double[Frames];
        for (int frame = 0; frame < Frames; frame++)
        {
            hero.Position = new(Maths.PingPong(frame + 96f, side * ChunkSize), 0f, 96f);
            double start = ThreadMicroseconds();
            game.Step();
            times[frame] = ThreadMicroseconds() - start;
        }
        hero.Position = new(96f, 0f, 96f);
        for (int frame = 0; frame < 60; frame++)
            game.Step();
        if (!report)
            return;
        double[] sorted = [.. times.Skip(skipped).Order()];
        Console.WriteLine(
            $"| {side} x {side} | {At(0.5):0} µs | {At(0.99):0} µs | {At(0.999):0} µs | {sorted[^1]:0} µs "
                + $"| {GC.GetTotalMemory(true) / 1e6:0.0} MB | {ObjectTable.OfType<StageObject>().Count} |"
        );

        double At(double share) => sorted[(int)(sorted.Length * share)];
    }

    private static IEnumerable<(string, string)> Sources(int side)
    {
        int[] ids = [.. Enumerable.Range(0, side * side)];
        string rocks = string.Join(
            ',',
            Enumerable.Repeat(
                """{ "MeshFilter": { "SharedMesh": "Rock" }, "MeshRenderer": {}, "BoxCollider": {} }""",
                ObjectsPerChunk
            )
        );
        yield return ("pack.json", """{ "archives": {} }""");
        yield return ("Rock.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Box" }] }""");
        yield return (
            "Map.template.json",
            $$"""{ "SceneDivider": { "m_MapSize": {{side * ChunkSize}}, "m_Chunks": [{{string.Join(',', ids.Select(Record))}}] } }"""
        );
        foreach (int id in ids)
            yield return ($"c{id}.scene.json", $$"""{ "objects": [{ "name": "c{{id}}", "children": [{{rocks}}] }] }""");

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
    private static double ThreadMicroseconds()
    {
        const int threadClock = 3;
        _ = clock_gettime(threadClock, out TimeSpec time);
        return time.Seconds * 1e6 + time.Nanoseconds / 1e3;
    }

    private readonly record struct TimeSpec(long Seconds, long Nanoseconds);

    [DllImport("libc")]
    private static extern int clock_gettime(int clock, out TimeSpec time);
}
