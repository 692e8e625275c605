using System.Runtime.CompilerServices;
using Stage.Collisions;

namespace Stage;

/// <summary>
/// The triangles of a height field. Like a terrain, it is only moved by its node, never rotated or scaled.
/// </summary>
public sealed class TerrainCollider : Collider
{
    /// <summary>The cells on a side of a patch, which is a leaf of the tree.</summary>
    private const int PatchCells = 2;

    [PerProcess]
    private static readonly ConditionalWeakTable<TerrainData, BoxTree> Trees = [];

    private BoxTree? patches;
    private Vector3 corner;

    public TerrainData? Data
    {
        get;
        set => Change(ref field, value);
    }

    internal override bool Place(ColliderProxy proxy)
    {
        if (Data == null)
            return false;
        patches = Trees.GetValue(Data, BuildTree);
        corner = Node.Position;
        return proxy.SetTriangles(Data.Bounds with { Center = Data.Bounds.Center + corner });
    }

    internal override void CollectTriangles(in SweptBox volume, List<ConvexShape> into)
    {
        TerrainData data = Data!;
        SweptBox local = volume with { Start = volume.Start with { Center = volume.Start.Center - corner } };
        for (int cursor = 0; patches!.FindNext(local, ref cursor, out int firstCell); )
        {
            var (firstZ, firstX) = Math.DivRem(firstCell, data.Cells);
            for (int z = firstZ; z < Math.Min(firstZ + PatchCells, data.Cells); z++)
            for (int x = firstX; x < Math.Min(firstX + PatchCells, data.Cells); x++)
            {
                Bounds cell = BoundsOf(data, x, z, 1);
                if (!local.Touches(cell.Min, cell.Max))
                    continue;
                for (int half = 0; half < 2; half++)
                {
                    var (a, b, c) = data.GetTriangle(x, z, half);
                    into.Add(
                        ConvexShape.Triangle(a, b, c, (z * data.Cells + x) * 2 + half) with
                        {
                            Position = a + corner,
                        }
                    );
                }
            }
        }
    }

    internal override Vector2 GetTextureCoord(int triangle, Vector3 point) =>
        new((point.X - corner.X) / Data!.Size.X, (point.Z - corner.Z) / Data.Size.Z);

    private static BoxTree BuildTree(TerrainData data)
    {
        int across = (data.Cells + PatchCells - 1) / PatchCells;
        var items = new (int, Bounds)[across * across];
        for (int i = 0; i < items.Length; i++)
        {
            var (x, z) = (i % across * PatchCells, i / across * PatchCells);
            items[i] = (z * data.Cells + x, BoundsOf(data, x, z, PatchCells));
        }
        return new(items);
    }

    private static Bounds BoundsOf(TerrainData data, int firstX, int firstZ, int cells)
    {
        var (low, high) = (float.MaxValue, float.MinValue);
        for (int z = firstZ; z <= firstZ + cells; z++)
        for (int x = firstX; x <= firstX + cells; x++)
        {
            float height = data.GetHeight(x, z);
            (low, high) = (float.MinNative(low, height), float.MaxNative(high, height));
        }
        Vector2 size = data.CellSize;
        return Bounds.MinMax(
            new(firstX * size.X, low, firstZ * size.Y),
            new((firstX + cells) * size.X, high, (firstZ + cells) * size.Y)
        );
    }
}
