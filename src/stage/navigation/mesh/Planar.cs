namespace Stage.Navigation;

/// <summary>Geometry on the ground plane, where a <see cref="Vector2"/> holds x and z.</summary>
internal static class Planar
{
    public static Vector2 Flat(this Vector3 v) => new(v.X, v.Z);

    public static Vector3 Raised(this Vector2 v, float y = 0f) => new(v.X, y, v.Y);

    /// <summary>The vector rotated a quarter turn to the left.</summary>
    public static Vector2 Left(this Vector2 v) => new(-v.Y, v.X);

    /// <summary>
    /// Twice the signed area of a triangle. It is positive if c lies to the left of the line from a to b.
    /// </summary>
    public static double Turn(Vector2 a, Vector2 b, Vector2 c) =>
        ((double)b.X - a.X) * ((double)c.Y - a.Y) - ((double)b.Y - a.Y) * ((double)c.X - a.X);

    public static Vector2 ClosestOnSegment(Vector2 point, Vector2 from, Vector2 to)
    {
        Vector2 along = to - from;
        float reach = Vector2.Dot(point - from, along);
        return reach <= 0f ? from
            : reach >= along.SqrLength ? to
            : from + along * (reach / along.SqrLength);
    }
}
