using Stage.Collisions;

namespace Stage;

/// <summary>A capsule along one of the node's axes. The larger of the two other scales applies to the radius.</summary>
public sealed class CapsuleCollider : Collider
{
    public Vector3 Center
    {
        get;
        set => Change(ref field, PhysicsMaths.Checked(value));
    }

    public float Radius
    {
        get;
        set => Change(ref field, PhysicsMaths.Clamped(value));
    } = 0.5f;

    /// <summary>The length including both caps. With less than twice the radius the capsule is a sphere.</summary>
    public float Height
    {
        get;
        set => Change(ref field, PhysicsMaths.Clamped(value));
    } = 1f;

    /// <summary>The axis: 0 for x, 1 for y, 2 for z.</summary>
    public int Direction
    {
        get;
        set => Change(ref field, value is >= 0 and <= 2 ? value : throw new ArgumentException("An axis is 0, 1 or 2."));
    } = 1;

    internal ConvexShape WorldShape => ScaledCapsule(Center, Axis(Direction).Direction(), Direction, Radius, Height);

    internal override bool Place(ColliderProxy proxy) => proxy.SetShape(WorldShape);
}
