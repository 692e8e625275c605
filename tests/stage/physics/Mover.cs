using Stage;

namespace Stage.Tests;

/// <summary>Makes its object a kinematic body, and asks each fixed step to move it at a steady speed.</summary>
internal sealed class Mover : ScriptComponent
{
    public Vector3 Speed;

    /// <summary>In degrees per second around the upright axis.</summary>
    public float Turn;

    public RigidBody Body = null!;

    protected override void WhenCreated()
    {
        Body = Owner.GetOrAddComponent<RigidBody>();
        Body.IsKinematic = true;
    }

    protected override void EachFixedStep()
    {
        Body.MovePosition(Body.Position + Speed * Time.FixedDelta);
        Body.MoveRotation(Quaternion.Euler(0, Turn * Time.FixedDelta, 0) * Body.Rotation);
    }
}
