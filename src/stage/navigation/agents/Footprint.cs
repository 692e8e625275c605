namespace Stage.Navigation;

/// <summary>An upright shape that blocks agents: a rectangle on the ground, grown by a radius, with a height.</summary>
/// <param name="Right">The unit direction of the rectangle's x axis.</param>
internal readonly record struct Footprint(Vector3 Center, Vector2 Right, Vector3 HalfSize, float Radius)
{
    public Bounds BoundsWith(float margin)
    {
        float reach = HalfSize.Flat().Length + Radius + margin;
        return new(Center, new Vector3(reach, HalfSize.Y, reach) * 2f);
    }

    /// <summary>True if an agent of this height that stands at the point is level with the shape.</summary>
    public bool IsLevelWith(Vector3 feet, float height) =>
        feet.Y <= Center.Y + HalfSize.Y && feet.Y + height >= Center.Y - HalfSize.Y;

    public bool Blocks(Vector3 feet, float radius, float height) =>
        IsLevelWith(feet, height) && DistanceTo(feet.Flat(), out _) < radius;

    /// <summary>The distance from the outline to a point, negative inside, and the direction that leads away.</summary>
    public float DistanceTo(Vector2 point, out Vector2 away)
    {
        Vector2 offset = point - Center.Flat();
        Vector2 local = new(Vector2.Dot(offset, Right), Vector2.Dot(offset, Right.Left()));
        Vector2 beyond = new(MathF.Abs(local.X) - HalfSize.X, MathF.Abs(local.Y) - HalfSize.Z);
        Vector2 outside = Vector2.Max(beyond, Vector2.Zero);
        bool isOutside = outside.SqrLength > 1e-8f;
        Vector2 outwards =
            isOutside ? outside.Normalized
            : beyond.X >= beyond.Y ? Vector2.Right
            : Vector2.Up;
        away = Right * MathF.CopySign(outwards.X, local.X) + Right.Left() * MathF.CopySign(outwards.Y, local.Y);
        return (isOutside ? outside.Length : MathF.Max(beyond.X, beyond.Y)) - Radius;
    }
}
