using Stage;
using Stage.Content;

namespace Packer;

/// <summary>The authored form of a lake: water that is poured into a terrain at one point, up to a level.</summary>
[Serializable]
internal sealed class LakeShape
{
    /// <summary>The side, in cells, of the squares of open water that get only a few triangles.</summary>
    private const int Block = 4;

    /// <summary>Any point of the lake, as (x, z) from the terrain's corner.</summary>
    public Vector2 At { get; set; }
    public float Level { get; set; }

    /// <summary>
    /// Returns a surface over every cell that the water reaches. The u of a vertex is the depth there, which is
    /// negative under the bank.
    /// </summary>
    public Mesh Flood(TerrainData terrain)
    {
        Dictionary<(int X, int Z), int> indices = [];
        List<int> triangles = [];
        (int X, int Z)[] cells =
        [
            .. WetSamples(terrain)
                .SelectMany(CellsAround)
                .Distinct()
                .Where(cell => Math.Min(cell.X, cell.Z) >= 0 && Math.Max(cell.X, cell.Z) < terrain.Cells),
        ];
        HashSet<(int X, int Z)> open =
        [
            .. cells.Select(BlockOf).Distinct().Where(block => IsOpenWater(terrain, block)),
        ];
        // A cell is split like the terrain's, so the depth is exact between the vertices too.
        foreach (var (x, z) in cells.Where(cell => !open.Contains(BlockOf(cell))))
            Add((x, z), (x, z + 1), (x + 1, z + 1), (x, z), (x + 1, z + 1), (x + 1, z));
        foreach (var block in open)
            Add([.. Fan(block, open)]);
        Vector3[] bed = [.. indices.Keys.Select(sample => terrain.GetPoint(sample.X, sample.Z))];
        return new()
        {
            Vertices = Array.ConvertAll(bed, point => point with { Y = Level }),
            Uv = Array.ConvertAll(bed, point => new Vector4(Level - point.Y, 0, 0, 0)),
            Triangles = [.. triangles],
        };

        void Add(params ReadOnlySpan<(int, int)> corners)
        {
            foreach (var corner in corners)
            {
                indices.TryAdd(corner, indices.Count);
                triangles.Add(indices[corner]);
            }
        }
    }

    private static (int X, int Z) BlockOf((int X, int Z) cell) => (cell.X / Block * Block, cell.Z / Block * Block);

    /// <summary>Returns true if a block's depth is so even that nobody would see it simplified.</summary>
    private bool IsOpenWater(TerrainData terrain, (int X, int Z) block)
    {
        float[] depths =
        [
            .. from x in Enumerable.Range(block.X, Block + 1)
            from z in Enumerable.Range(block.Z, Block + 1)
            select Level - terrain.GetHeight(x, z),
        ];
        return Math.Max(block.X, block.Z) + Block <= terrain.Cells && depths.Min() > 0.75f * depths.Max();
    }

    /// <summary>
    /// Returns triangles around a block's centre. A side that borders single cells keeps their vertices, which avoids
    /// cracks.
    /// </summary>
    private static IEnumerable<(int, int)> Fan((int X, int Z) block, HashSet<(int X, int Z)> open)
    {
        var (x, z) = block;
        foreach (var (alongX, alongZ) in ((int, int)[])[(0, 1), (1, 0), (0, -1), (-1, 0)])
        {
            int step = open.Contains((block.X - alongZ * Block, block.Z + alongX * Block)) ? Block : 1;
            for (int done = 0; done < Block; done += step)
            {
                yield return (block.X + Block / 2, block.Z + Block / 2);
                yield return (x, z);
                (x, z) = (x + alongX * step, z + alongZ * step);
                yield return (x, z);
            }
        }
    }

    private static (int X, int Z)[] CellsAround((int X, int Z) at) =>
        [at, (at.X - 1, at.Z), (at.X, at.Z - 1), (at.X - 1, at.Z - 1)];

    private List<(int X, int Z)> WetSamples(TerrainData terrain)
    {
        var start = ((int)MathF.Round(At.X / terrain.CellSize.X), (int)MathF.Round(At.Y / terrain.CellSize.Y));
        if (!IsWet(start))
            throw new ContentException("\"At\" must lie on the terrain, where it is lower than \"Level\".", 1);
        List<(int X, int Z)> wet = [start];
        HashSet<(int, int)> seen = [start];
        for (int i = 0; i < wet.Count; i++)
        for (int neighbour = 0; neighbour < 9; neighbour++)
        {
            var next = (wet[i].X + neighbour % 3 - 1, wet[i].Z + neighbour / 3 - 1);
            if (IsWet(next) && seen.Add(next))
                wet.Add(next);
        }
        return wet;

        bool IsWet((int X, int Z) at) =>
            (uint)at.X <= terrain.Cells && (uint)at.Z <= terrain.Cells && terrain.GetHeight(at.X, at.Z) < Level;
    }
}
