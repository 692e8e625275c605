using System.Runtime.InteropServices;

namespace Stage.Navigation;

/// <summary>The first step of the bake: the scene's triangles, voxelized into solid spans in grid columns.</summary>
internal sealed class SolidColumns(NavGrid grid, NavBakeSettings settings)
{
    /// <summary>Geometry that reaches less than this part of a cell into a column does not touch it.</summary>
    private const float Sliver = 1e-3f;

    /// <summary>Four cuts add at most four corners to a triangle; rounding gets room for more.</summary>
    private const int MaxCorners = 16;

    /// <param name="Floor">The height at the cell's centre, or NaN if the top is too steep to stand on.</param>
    /// <param name="Above">The index of the next span in the column, or 0.</param>
    private record struct Span(float Bottom, float Top, float Floor, int Above = 0);

    private readonly int[] lowest = new int[grid.Width * grid.Depth];
    private readonly List<Span> spans = [default];
    private readonly Stack<int> unused = [];
    private readonly float climb = settings.Climb;
    private readonly float flattestNormal = MathF.Cos(settings.Slope * Maths.DegToRad) - 1e-4f;

    /// <summary>Adds triangles, three corners each. A convex solid is filled from its bottom to its top.</summary>
    public void Add(Vector3[] corners, bool isConvexSolid)
    {
        Dictionary<int, Span>? solid = isConvexSolid ? [] : null;
        for (int i = 0; i + 2 < corners.Length; i += 3)
            Rasterize(corners[i], corners[i + 1], corners[i + 2], solid);
        foreach (var (column, span) in solid ?? [])
            Insert(column, span);
    }

    /// <summary>Lists the heights in a column that have a walkable slope and enough headroom, lowest first.</summary>
    public void GetFloors(int x, int z, List<float> floors)
    {
        floors.Clear();
        for (int i = lowest[z * grid.Width + x]; i != 0; i = spans[i].Above)
        {
            Span span = spans[i];
            if (!float.IsNaN(span.Floor) && (span.Above == 0 || spans[span.Above].Bottom - span.Top >= settings.Height))
                floors.Add(span.Floor);
        }
    }

    private void Rasterize(Vector3 a, Vector3 b, Vector3 c, Dictionary<int, Span>? solid)
    {
        Vector3 normal = Vector3.Cross(b - a, c - a).Normalized;
        bool isWalkable = normal.Y >= flattestNormal;
        // A wall that lies exactly between two columns belongs to the one behind it.
        Vector3 inwards = MathF.Abs(normal.Y) < 0.01f ? normal * (-4f * Sliver * grid.Cell) : Vector3.Zero;
        Span<Vector3> triangle = [ToCells(a + inwards), ToCells(b + inwards), ToCells(c + inwards)];
        Span<Vector3> rowBuffer = stackalloc Vector3[MaxCorners];
        Span<Vector3> cellBuffer = stackalloc Vector3[MaxCorners];

        var (firstRow, lastRow) = CellsTouched(triangle, 2, grid.Depth);
        for (int z = firstRow; z <= lastRow; z++)
        {
            Span<Vector3> row = ClipToCell(triangle, 2, z, rowBuffer);
            var (first, last) = CellsTouched(row, 0, grid.Width);
            for (int x = first; x <= last; x++)
            {
                var (bottom, top) = Range(ClipToCell(row, 0, x, cellBuffer), 1);
                if (bottom > top)
                    continue;
                float floor = float.NaN;
                if (isWalkable)
                {
                    float across = normal.X * (x + 0.5f - triangle[0].X) + normal.Z * (z + 0.5f - triangle[0].Z);
                    floor = Math.Clamp(triangle[0].Y - across * grid.Cell / normal.Y, bottom, top);
                }
                Span span = new(bottom, top, floor);
                int column = z * grid.Width + x;
                if (solid is null)
                    Insert(column, span);
                else
                    solid[column] = solid.TryGetValue(column, out Span other) ? Merge(span, other) : span;
            }
        }
    }

    private Vector3 ToCells(Vector3 world)
    {
        Vector2 at = grid.ToCells(world);
        return new(at.X, world.Y, at.Y);
    }

    private static (float Min, float Max) Range(ReadOnlySpan<Vector3> polygon, int axis)
    {
        var (min, max) = (float.MaxValue, float.MinValue);
        foreach (Vector3 corner in polygon)
            (min, max) = (MathF.Min(min, corner[axis]), MathF.Max(max, corner[axis]));
        return (min, max);
    }

    private static (int First, int Last) CellsTouched(ReadOnlySpan<Vector3> polygon, int axis, int count)
    {
        var (min, max) = Range(polygon, axis);
        return (Math.Max((int)MathF.Floor(min + Sliver), 0), Math.Min((int)MathF.Floor(max - Sliver), count - 1));
    }

    private static Span<Vector3> ClipToCell(ReadOnlySpan<Vector3> polygon, int axis, int cell, Span<Vector3> into)
    {
        Span<Vector3> half = stackalloc Vector3[MaxCorners];
        int count = Clip(polygon, axis, cell, 1f, half);
        return into[..Clip(half[..count], axis, cell + 1, -1f, into)];
    }

    /// <summary>Keeps the part of a convex polygon on one side of a plane. Returns its number of corners.</summary>
    private static int Clip(ReadOnlySpan<Vector3> polygon, int axis, float plane, float side, Span<Vector3> into)
    {
        int count = 0;
        for (int i = 0; i < polygon.Length; i++)
        {
            Vector3 from = polygon[i == 0 ? polygon.Length - 1 : i - 1];
            Vector3 to = polygon[i];
            float fromInside = (from[axis] - plane) * side;
            float toInside = (to[axis] - plane) * side;
            if (fromInside * toInside < 0f)
                into[count++] = Vector3.LerpUnclamped(from, to, fromInside / (fromInside - toInside));
            if (toInside >= 0f)
                into[count++] = to;
        }
        return count;
    }

    /// <summary>The union of two spans. The lower one's floor survives if the rest is no more than a step.</summary>
    private Span Merge(Span a, Span b)
    {
        float top = MathF.Max(a.Top, b.Top);
        float floor = float.MaxNumber(
            top - a.Floor <= climb || a.Top == top ? a.Floor : float.NaN,
            top - b.Floor <= climb || b.Top == top ? b.Floor : float.NaN
        );
        return new(MathF.Min(a.Bottom, b.Bottom), top, floor);
    }

    private void Insert(int column, Span span)
    {
        const float touching = 0.01f;
        int below = 0;
        int next = lowest[column];
        for (; next != 0 && spans[next].Bottom <= span.Top + touching; next = spans[next].Above)
        {
            if (spans[next].Top < span.Bottom - touching)
            {
                below = next;
                continue;
            }
            span = Merge(span, spans[next]);
            unused.Push(next);
        }

        if (!unused.TryPop(out int index))
        {
            index = spans.Count;
            spans.Add(default);
        }
        spans[index] = span with { Above = next };
        if (below == 0)
            lowest[column] = index;
        else
            CollectionsMarshal.AsSpan(spans)[below].Above = index;
    }
}
