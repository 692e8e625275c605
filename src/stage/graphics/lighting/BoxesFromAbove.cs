using System.Runtime.InteropServices;

namespace Stage.Graphics;

/// <summary>
/// Finds the lowest of many boxes above or below a place. They lie in a grid around the camera, and what is outside
/// belongs to its border.
/// </summary>
internal sealed class BoxesFromAbove
{
    private const int Side = 32;
    private const float CellSize = 16f;

    private readonly List<Bounds> boxes = [];

    /// <summary>The boxes of each cell, the lowest first.</summary>
    private readonly List<Bounds>[] cells = [.. Enumerable.Range(0, Side * Side).Select(_ => new List<Bounds>())];
    private Vector3 corner;

    /// <summary>The world height of the lowest point of all boxes, or infinity if there are none.</summary>
    public float Lowest => boxes.Count == 0 ? float.PositiveInfinity : Bottom(boxes[0]);

    /// <summary>Replaces the boxes.</summary>
    public void Fill(List<Bounds> all, Vector3 camera)
    {
        corner = camera - Vector3.One * (Side * CellSize / 2f);
        boxes.Clear();
        boxes.AddRange(all);
        boxes.RemoveAll(static box => float.IsNaN(Bottom(box))); // an object at no place, which would be the lowest
        boxes.Sort(static (a, b) => Bottom(a).CompareTo(Bottom(b)));
        foreach (List<Bounds> cell in cells)
            cell.Clear();
        foreach (ref readonly Bounds box in CollectionsMarshal.AsSpan(boxes))
        {
            var (left, right, near, far) = CellsOf(box);
            for (int z = near; z <= far; z++)
            for (int x = left; x <= right; x++)
                cells[z * Side + x].Add(box);
        }
    }

    /// <summary>
    /// Returns the world height of the lowest point of those that lie above or below any part of a box, or infinity if
    /// there are none.
    /// </summary>
    public float LowestBelow(in Bounds box)
    {
        float lowest = float.PositiveInfinity;
        var (left, right, near, far) = CellsOf(box);
        for (int z = near; z <= far; z++)
        for (int x = left; x <= right; x++)
            foreach (ref readonly Bounds other in CollectionsMarshal.AsSpan(cells[z * Side + x]))
            {
                if (Bottom(other) >= lowest)
                    break;
                if (
                    MathF.Abs(other.Center.X - box.Center.X) <= other.Extents.X + box.Extents.X
                    && MathF.Abs(other.Center.Z - box.Center.Z) <= other.Extents.Z + box.Extents.Z
                )
                    lowest = Bottom(other);
            }
        return lowest;
    }

    private static float Bottom(in Bounds box) => box.Center.Y - box.Extents.Y;

    private (int Left, int Right, int Near, int Far) CellsOf(in Bounds box)
    {
        Vector3 center = box.Center - corner;
        return (
            Cell(center.X - box.Extents.X),
            Cell(center.X + box.Extents.X),
            Cell(center.Z - box.Extents.Z),
            Cell(center.Z + box.Extents.Z)
        );
    }

    private static int Cell(float place) => (int)Maths.Clamp(place / CellSize, 0f, Side - 1);
}
