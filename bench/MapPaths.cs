/*
 * Checks the baked navigation mesh and its path search against known shortest lengths on grid
 * maps. For each map, Measure bakes the free cells, loads the mesh from its bytes, answers all
 * queries and prints a table row. Besides the times, the row counts missing paths, paths shorter
 * than the optimum and paths that leave the free cells, which would all point to errors in the
 * mesh or the search.
 */
using System.Diagnostics;
using System.Globalization;
using Stage;
using Stage.Navigation;

namespace Bench;

/// <summary>
/// Bakes grid maps (NAME.map) unsimplified and without a radius, and compares our paths with the published shortest
/// lengths (NAME.tsv).
/// </summary>
internal static class MapPaths
{
    /// <summary>
    /// Queries lie on cell corners. Moving them into their cell decides the side where two cells only touch.
    /// </summary>
    private const float Inset = 0.004f;

    public static void Run(string folder)
    {
        Console.WriteLine(
            "| map | triangles | bake | load | queries | unanswered | too short | through walls | mean | worst | a path |"
        );
        foreach (string map in Directory.EnumerateFiles(folder, "*.map", SearchOption.AllDirectories).Order())
            Measure(map);
    }

    private static void Measure(string map)
    {
        // Skips four header lines, so that row 0 is the first row of cells.
        string[] rows = File.ReadAllLines(map)[4..];
        Stopwatch watch = Stopwatch.StartNew();
        NavMeshData mesh = Bake(rows);
        long bakeTime = watch.ElapsedMilliseconds;
        byte[] file = mesh.ToBytes();
        watch.Restart();
        PathFinding.LoadNavData(file);
        long loadTime = watch.ElapsedMilliseconds;

        float[][] queries =
        [
            .. File.ReadLines(Path.ChangeExtension(map, "tsv"))
                .Skip(1)
                .Select(line =>
                    Array.ConvertAll(line.Split('\t'), text => float.Parse(text, CultureInfo.InvariantCulture))
                ),
        ];
        // This untimed pass gives the paths to check and warms up the code; the second pass only
        // measures.
        Vector2[][] paths = Array.ConvertAll(queries, FindPath);
        watch.Restart();
        Array.ForEach(queries, query => FindPath(query));
        double pathTime = watch.Elapsed.TotalMilliseconds / queries.Length;

        // A path's length is the sum of the distances between its corners. Empty paths sum to 0
        // and are left out, so they do not distort the mean; they are counted as unanswered
        // instead.
        var lengths = paths
            .Zip(queries, (path, query) => (Ours: path.Zip(path.Skip(1), Vector2.Distance).Sum(), Best: query[5]))
            .Where(pair => pair.Ours > 0f)
            .ToArray();
        // The ratios show the excess: 10.5 against 10 gives +5.00 %. Being up to 0.02 shorter is
        // accepted as rounding.
        Console.WriteLine(
            $"| {Path.GetFileNameWithoutExtension(map)} | {mesh.GetTriangles().Length / 3} | {bakeTime} ms | {loadTime} ms "
                + $"| {queries.Length} | {paths.Count(path => path.Length == 0)} "
                + $"| {lengths.Count(pair => pair.Ours < pair.Best - 0.02f)} | {paths.Count(path => CrossesWall(rows, path))} "
                + $"| {lengths.Average(pair => pair.Ours / pair.Best - 1):+0.00 %} "
                + $"| {lengths.Max(pair => pair.Ours / pair.Best - 1):+0.0 %} | {pathTime:0.000} ms |"
        );
    }

    /// <summary>
    /// The casts turn negative numbers into huge ones, so one comparison checks both ends of the
    /// range.
    /// </summary>
    private static bool IsFree(string[] rows, int x, int z) =>
        (uint)z < rows.Length && (uint)x < rows[z].Length && rows[z][x] is '.' or 'G' or 'S';

    private static NavMeshData Bake(string[] rows)
    {
        NavBaker baker = new();
        // Each free cell becomes two triangles over the unit square, with corners on whole numbers
        // that neighbouring cells share exactly.
        for (int z = 0; z < rows.Length; z++)
        for (int x = 0; x < rows[z].Length; x++)
            if (IsFree(rows, x, z))
                baker.AddSurface([
                    new(x, 0, z),
                    new(x, 0, z + 1),
                    new(x + 1, 0, z + 1),
                    new(x, 0, z),
                    new(x + 1, 0, z + 1),
                    new(x + 1, 0, z),
                ]);
        return baker.Bake(
            new()
            {
                Cell = 1f,
                Radius = 0f,
                Simplify = 0f,
            }
        );
    }

    private static Vector2[] FindPath(float[] query)
    {
        // Points are passed and returned in the order z, y, x. A query from column 3, row 7 starts
        // at 7.004, 0, 3.004, and a returned corner's third number is its column.
        float[] start = [query[1] + Inset, 0f, query[0] + Inset];
        float[] end = [query[3] + Inset, 0f, query[2] + Inset];
        PathFinding.FindNavPath(start, end, -1, out IntPtr buffer, out int length);
        float[] numbers = new float[length];
        // The buffer is unmanaged, so its numbers are copied out before it is released. There are
        // three to a corner, and a length of 0 gives an empty path.
        System.Runtime.InteropServices.Marshal.Copy(buffer, numbers, 0, length);
        PathFinding.ClearIntPtr(buffer);
        return [.. numbers.Chunk(3).Select(corner => new Vector2(corner[2], corner[0]))];
    }

    /// <summary>Samples the path twenty times per cell. A point on the border of a free cell is free.</summary>
    private static bool CrossesWall(string[] rows, Vector2[] path)
    {
        // Four points around each sample are tested, and one free cell is enough. At x = 3 both
        // columns 2 and 3 are looked at.
        float[] sides = [-0.001f, 0.001f];
        // The step is divided by the segment's length to keep samples 0.05 apart: a segment of
        // length 2 advances by 0.025. For two equal corners the step is infinite, so one sample is
        // taken.
        foreach (var (from, to) in path.Zip(path.Skip(1)))
            for (float along = 0f; along < 1f; along += 0.05f / Vector2.Distance(from, to))
            {
                Vector2 at = Vector2.Lerp(from, to, along);
                if (
                    !sides.Any(x =>
                        sides.Any(z => IsFree(rows, (int)MathF.Floor(at.X + x), (int)MathF.Floor(at.Y + z)))
                    )
                )
                    return true;
            }
        return false;
    }
}
