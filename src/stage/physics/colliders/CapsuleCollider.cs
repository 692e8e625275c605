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

    internal override bool Place(ColliderProxy proxy)
    {
        Vector3 axis = Vector3.Zero;
        axis[Direction] = 1f;
        return proxy.SetShape(Scaled(Node, Center, Node.TransformDirection(axis), Direction, Radius, Height));
    }

    /// <summary>
    /// A capsule along a world axis, scaled as if it lay along the node's axis <paramref name="along"/>.
    /// </summary>
    internal static ConvexShape Scaled(
        SceneNode node,
        Vector3 center,
        Vector3 axis,
        int along,
        float radius,
        float height
    )
    {
        Vector3 scale = node.WorldScale.Abs();
        radius *= MathF.Max(scale[(along + 1) % 3], scale[(along + 2) % 3]);
        Vector3 half = axis * MathF.Max(height * scale[along] * 0.5f - radius, 0f);
        return ConvexShape.Capsule(-half, half, radius) with { Position = node.TransformPoint(center) };
    }
}
