namespace Stage.Collisions;

/// <summary>
/// An axis-aligned box that moves by <c>Direction × Length</c>: the broad-phase volume of every query. A ray is a box
/// without size, an overlap test a box that does not move.
/// </summary>
internal readonly record struct SweptBox(Bounds Start, Vector3 Direction = default, float Length = 0f)
{
    /// <summary>Keeps rounding from losing a ray that runs exactly along the side of a box.</summary>
    private const float Padding = 1e-3f;

    public SweptBox Transformed(in Matrix4x4 by) => new(Start.Transformed(by), by.MultiplyVector(Direction), Length);

    public bool Touches(in Vector3 min, in Vector3 max)
    {
        float enter = 0f;
        float leave = Length;
        return Clip(min.X - Start.Center.X, max.X - Start.Center.X, Start.Extents.X, Direction.X, ref enter, ref leave)
            && Clip(min.Z - Start.Center.Z, max.Z - Start.Center.Z, Start.Extents.Z, Direction.Z, ref enter, ref leave)
            && Clip(min.Y - Start.Center.Y, max.Y - Start.Center.Y, Start.Extents.Y, Direction.Y, ref enter, ref leave);
    }

    private static bool Clip(float min, float max, float extent, float speed, ref float enter, ref float leave)
    {
        min -= extent + Padding;
        max += extent + Padding;
        if (speed == 0f)
            return min <= 0f && max >= 0f;
        enter = float.MaxNative(enter, (speed > 0f ? min : max) / speed);
        leave = float.MinNative(leave, (speed > 0f ? max : min) / speed);
        return enter <= leave;
    }
}
