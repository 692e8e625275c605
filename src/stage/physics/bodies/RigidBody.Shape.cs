using Stage.Collisions;

namespace Stage;

// What follows from the shape of the body, which its colliders make up.
public sealed partial class RigidBody
{
    /// <summary>
    /// In kilograms per cubic metre: the mass divided by the volume of the colliders, where a mesh counts as the box around
    /// it. Setting it changes the mass, if there are colliders.
    /// </summary>
    [NotAuthored]
    public float Density
    {
        get
        {
            UpdateMass();
            return mass.Volume > 0f ? Mass / mass.Volume : 0f;
        }
        set
        {
            UpdateMass();
            if (mass.Volume > 0f)
                Mass = PhysicsMaths.Clamped(value) * mass.Volume;
        }
    }

    /// <summary>
    /// How much the body resists being turned around each of its node's axes, in kg m². It is computed from the colliders
    /// until it is assigned.
    /// </summary>
    [NotAuthored]
    public Vector3 Inertia
    {
        get
        {
            UpdateMass();
            return OwnInertia ?? mass.Moments * Mass;
        }
        set => OwnInertia = value;
    }

    /// <summary>The inertia that was assigned or authored, or null.</summary>
    [Authored]
    private Vector3? OwnInertia
    {
        get;
        set =>
            ChangeMass(
                ref field,
                value is { } own ? Vector3.Max(PhysicsMaths.Checked(own), Vector3.One * 1e-5f) : null
            );
    }

    public void ResetInertia() => OwnInertia = null;

    /// <summary>The nearest point on the body's colliders, or the point itself if it is inside or there are none.</summary>
    public Vector3 ClosestPoint(Vector3 point)
    {
        Simulation.Scene.Refresh();
        Vector3? nearest = null;
        foreach (ColliderProxy own in Colliders)
            if (
                own.IsPlaced
                && own.IsSolid
                && own.Collider.ClosestPoint(point) is var found
                && !(nearest is { } best && Vector3.Distance(best, point) <= Vector3.Distance(found, point))
            )
                nearest = found;
        return nearest ?? point;
    }

    /// <summary>Looks what the body would hit first if it moved in a direction. It passes through what it overlaps.</summary>
    public bool Sweep(Vector3 direction, out RaycastHit hit, float maxDistance = float.PositiveInfinity)
    {
        RaycastHit[] hits = SweepAll(direction, maxDistance);
        hit = hits.FirstOrDefault();
        return hits.Length > 0;
    }

    /// <summary>All that the body would hit on its way, nearest first.</summary>
    public RaycastHit[] SweepAll(Vector3 direction, float maxDistance = float.PositiveInfinity)
    {
        CollisionScene scene = Simulation.Scene;
        scene.Refresh();
        List<RaycastHit> hits = [];
        foreach (ColliderProxy own in Colliders)
            if (own.IsPlaced && own.IsConvex && own.IsSolid)
                foreach (
                    RaycastHit hit in scene.CastAll(
                        Cast.Of(own.Shape, direction, maxDistance),
                        new(Physics.AllLayers, Triggers: false, Mover: own)
                    )
                )
                    if (DetectCollisions && ContactFinder.Collides(this, hit.Collider!.Proxy!))
                        hits.Add(hit);
        return [.. hits.OrderBy(hit => hit.Distance).DistinctBy(hit => hit.Collider)];
    }
}
