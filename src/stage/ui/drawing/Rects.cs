namespace Stage.UI;

/// <summary>Bounds in the plane of a canvas.</summary>
internal static class Rects
{
    public static Rect Between(Vector2 min, Vector2 max) => new(min, max - min);

    public static Rect Union(Rect a, Rect b) => Between(Vector2.Min(a.Min, b.Min), Vector2.Max(a.Max, b.Max));

    /// <summary>Returns an empty rectangle if the two do not overlap.</summary>
    public static Rect Intersection(Rect a, Rect b)
    {
        Vector2 min = Vector2.Max(a.Min, b.Min);
        return Between(min, Vector2.Max(min, Vector2.Min(a.Max, b.Max)));
    }

    public static bool Holds(Rect outer, Rect inner) =>
        inner.X >= outer.X && inner.Y >= outer.Y && inner.XMax <= outer.XMax && inner.YMax <= outer.YMax;

    /// <summary>Returns the axis-aligned bounds of a transformed rectangle.</summary>
    public static Rect Around(Rect rect, in Matrix4x4 by)
    {
        Vector2 centre = by.MultiplyPoint3x4(rect.Center);
        Vector2 half = new(MathF.Abs(rect.Width) / 2f, MathF.Abs(rect.Height) / 2f);
        Vector2 reach = new(
            MathF.Abs(by[0, 0]) * half.X + MathF.Abs(by[1, 0]) * half.Y,
            MathF.Abs(by[0, 1]) * half.X + MathF.Abs(by[1, 1]) * half.Y
        );
        return Between(centre - reach, centre + reach);
    }
}
