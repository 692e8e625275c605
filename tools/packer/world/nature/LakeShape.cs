using Stage;
using Stage.Content;

namespace Packer;

/// <summary>The authored form of a lake: water that is poured into a terrain at one point, up to a level.</summary>
[Serializable]
internal sealed class LakeShape
{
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
        foreach (var (x, z) in WetSamples(terrain).SelectMany(CellsAround).Distinct())
        {
            if (Math.Min(x, z) < 0 || Math.Max(x, z) >= terrain.Cells)
                continue;
            // The cell is split like the terrain's, so the depth is exact between the vertices too.
            foreach (
                var corner in (ReadOnlySpan<(int, int)>)
                    [(x, z), (x, z + 1), (x + 1, z + 1), (x, z), (x + 1, z + 1), (x + 1, z)]
            )
            {
                indices.TryAdd(corner, indices.Count);
                triangles.Add(indices[corner]);
            }
        }
        Vector3[] bed = [.. indices.Keys.Select(sample => terrain.GetPoint(sample.X, sample.Z))];
        return new()
        {
            Vertices = Array.ConvertAll(bed, point => point with { Y = Level }),
            Uv = Array.ConvertAll(bed, point => new Vector4(Level - point.Y, 0, 0, 0)),
            Triangles = [.. triangles],
        };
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
