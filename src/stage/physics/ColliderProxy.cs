using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Stage.Collisions;

/// <summary>
/// An enabled collider as the collision scene knows it: its cached world-space shape and its leaf in the tree. A
/// collider gets a new proxy each time it is enabled.
/// </summary>
internal sealed class ColliderProxy : IDynamicTreeProxy
{
    /// <summary>More than the triangles of any mesh or terrain, each of which needs a contact ID of its own.</summary>
    private const int IdsPerProxy = 1 << 28;

    private readonly CollisionScene scene;
    private ConvexShape shape;
    private bool isDirty;

    /// <summary>What decided at the last refresh which bodies collide with this collider.</summary>
    private (int Layer, bool IsSolid) filter;

    public ColliderProxy(CollisionScene scene, Collider collider)
    {
        this.scene = scene;
        Collider = collider;
        Id = ++scene.ProxyCount * IdsPerProxy;
        collider.Owner.PlacementChanged += Invalidate;
        Invalidate();
    }

    public Collider Collider { get; }

    /// <summary>Identifies the collider in the solver's contacts; its triangles take the numbers that follow.</summary>
    public ulong Id { get; }
    public RigidBody? Body { get; private set; }

    /// <summary>The body above the character that this collider belongs to. It carries both, but they are no part of it.</summary>
    public RigidBody? Carrier { get; private set; }
    public ref readonly ConvexShape Shape => ref shape;
    public bool IsConvex { get; private set; }
    public Bounds Bounds { get; private set; }

    /// <summary>False if the collider has no shape, lies out of range or has been removed.</summary>
    public bool IsPlaced { get; private set; }

    /// <summary>The colliders that this one was told not to collide with.</summary>
    public HashSet<ColliderProxy>? Ignored { get; set; }

    public bool IsSolid => !Collider.IsTrigger && Collider is not CharacterController { DetectCollisions: false };
    public bool IsDynamic => IsConvex && Body != null && !Body.IsKinematic;

    public int SetIndex { get; set; } = -1;
    public int NodePtr { get; set; }
    public JVector Velocity => default;
    public JBoundingBox WorldBoundingBox => new(Bounds.Min.ToSolver(), Bounds.Max.ToSolver());

    public bool SetShape(in ConvexShape convex)
    {
        (shape, IsConvex, Bounds) = (convex, true, convex.Bounds);
        return true;
    }

    public bool SetTriangles(Bounds bounds)
    {
        (IsConvex, Bounds) = (false, bounds);
        return true;
    }

    /// <summary>Like a move, but the collider's size or body may have changed too.</summary>
    public void InvalidateShape()
    {
        if (Body != null)
            Body.InvalidateMass();
        Invalidate();
    }

    public void Refresh()
    {
        isDirty = false;
        if (Collider.Proxy != this)
            return;
        var (wasPlaced, oldBounds, oldShape) = (IsPlaced, Bounds, shape);
        FindBody();
        if (Body != null)
            Body.TakeOverMoves();

        // Reading the matrix validates it, so that the next move is reported.
        _ = Collider.Node.LocalToWorld;
        IsPlaced = Collider.Place(this) && Bounds.InRange();
        bool moved = oldShape != shape || oldBounds.Center != Bounds.Center || oldBounds.Extents != Bounds.Extents;

        // The solver caches contacts, so those that a new layer rules out must be dropped.
        bool filterChanged = filter != (Collider.Owner.Layer, IsSolid);
        filter = (Collider.Owner.Layer, IsSolid);
        if (filterChanged && Body != null)
            Body.ResetContacts();
        scene.Update(this, wasPlaced, oldBounds, moved || filterChanged || wasPlaced != IsPlaced);
    }

    public void Remove()
    {
        Collider.Owner.PlacementChanged -= Invalidate;
        foreach (ColliderProxy other in Ignored ?? [])
            other.Ignored!.Remove(this);
        Attach(null);
        bool wasPlaced = IsPlaced;
        IsPlaced = false;
        scene.Update(this, wasPlaced, Bounds, moved: true);
    }

    private void Invalidate()
    {
        if (scene.IgnoresShownBodies && Body != null && (Body.IsUnderWay || Body.IsShownBehind))
            return;
        if (!isDirty)
            scene.Invalidate(this);
        isDirty = true;
    }

    private void FindBody()
    {
        SceneNode? holder = Collider.Node;
        while (holder != null && holder.Owner.ActiveBody == null)
            holder = holder.Parent;
        RigidBody? body = holder != null ? holder.Owner.ActiveBody : null;
        bool isCarried = false;
        for (SceneNode? node = Collider.Node; node != holder && !isCarried; node = node!.Parent)
            isCarried = body != null && node!.Owner.GetComponent<CharacterController>() is { Proxy: not null };
        Attach(isCarried ? null : body);
        Carrier = isCarried ? body : null;
    }

    private void Attach(RigidBody? body)
    {
        if (ReferenceEquals(body, Body))
            return;
        if (Body != null)
            Body.Detach(this);
        Body = body;
        if (body != null)
            body.Attach(this);
    }
}
