using Stage.Collisions;

namespace Stage;

/// <summary>A box in the node's space.</summary>
public sealed class BoxCollider : Collider
{
    public Vector3 Center
    {
        get;
        set => Change(ref field, PhysicsMaths.Checked(value));
    }

    public Vector3 Size
    {
        get;
        set => Change(ref field, PhysicsMaths.Checked(value));
    } = Vector3.One;

    internal override bool Place(ColliderProxy proxy) =>
        proxy.SetShape(
            ConvexShape.Box(Node.TransformPoint(Center), Vector3.Scale(Size, Node.WorldScale) * 0.5f, Node.Rotation)
        );
}
