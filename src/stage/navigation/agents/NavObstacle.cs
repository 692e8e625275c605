namespace Stage.Navigation;

public enum NavObstacleShape
{
    Capsule,
    Box,
}

/// <summary>
/// Something that agents steer around. With <see cref="Carving"/> it also cuts a hole into the mesh, so that paths lead
/// around it. It stays upright however its object is tilted.
/// </summary>
public sealed class NavObstacle : Behaviour
{
    /// <summary>The shape when it last moved by more than the threshold.</summary>
    private Footprint? settled;
    private float restingTime;

    public NavObstacleShape Shape { get; set; } = NavObstacleShape.Box;

    public Vector3 Center
    {
        get;
        set => field = NavMesh.RequireInRange(value);
    }

    /// <summary>The size of the box. The capsule's radius and height are views of the same value.</summary>
    public Vector3 Size
    {
        get;
        set => field = Vector3.Max(NavMesh.RequireInRange(value), Vector3.Zero);
    } = Vector3.One;

    [NotAuthored]
    public float Radius
    {
        get => MathF.Max(Size.X, Size.Z) / 2f;
        set => Size = new(2f * NavMesh.RequireAmount(value), Size.Y, 2f * NavMesh.RequireAmount(value));
    }

    [NotAuthored]
    public float Height
    {
        get => Size.Y;
        set => Size = Size with { Y = NavMesh.RequireAmount(value) };
    }

    /// <summary>
    /// How the obstacle is moving, as its owner reports it. Agents give way earlier to one that approaches.
    /// </summary>
    [NotAuthored]
    public Vector3 Velocity
    {
        get;
        set => field = NavMesh.RequireInRange(value);
    }

    /// <summary>Cuts a hole into the mesh, unless the object belongs to an active agent.</summary>
    public bool Carving { get; set; }

    /// <summary>
    /// The hole closes while the obstacle moves. Otherwise it follows, which rebuilds the mesh each time.
    /// </summary>
    public bool CarveOnlyStationary { get; set; } = true;

    /// <summary>The distance from which a change counts as movement.</summary>
    public float CarvingMoveThreshold
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    } = 0.1f;

    /// <summary>The seconds without movement after which the obstacle counts as stationary.</summary>
    public float CarvingTimeToStationary
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    } = 0.5f;

    /// <summary>The shape in this frame, or null if the object's transform is not finite.</summary>
    internal Footprint? Current { get; private set; }

    /// <summary>The hole in the mesh, or null.</summary>
    internal Footprint? Carved
    {
        get;
        private set
        {
            if (field == value)
                return;
            StageHost.Current.Navigation.InvalidateUnder(field);
            StageHost.Current.Navigation.InvalidateUnder(value);
            field = value;
        }
    }

    internal void Update(float delta)
    {
        Current = Measure();
        restingTime += delta;
        if (Current is not { } now || settled is not { } before || Movement(before, now) > CarvingMoveThreshold)
        {
            // An obstacle that has just appeared carves at once.
            restingTime = settled is null ? float.PositiveInfinity : 0f;
            settled = Current;
        }
        Footprint? hole = Carving && (!CarveOnlyStationary || restingTime >= CarvingTimeToStationary) ? settled : null;
        if (hole != Carved)
            Carved = IsCarried() ? null : hole;
    }

    /// <summary>An agent would flee from a hole that it carries along.</summary>
    private bool IsCarried()
    {
        foreach (NavAgent agent in StageHost.Current.Navigation.Agents)
            if (Node.IsChildOf(agent.Node))
                return true;
        return false;
    }

    private protected override void Joined()
    {
        if (!StageHost.Current.Navigation.Obstacles.Contains(this))
            StageHost.Current.Navigation.Obstacles.Add(this);
    }

    private protected override void Left()
    {
        StageHost.Current.Navigation.Obstacles.Remove(this);
        Carved = Current = settled = null;
    }

    /// <summary>An upper bound of how far any point of the outline has moved.</summary>
    private static float Movement(Footprint from, Footprint to) =>
        Vector3.Distance(from.Center, to.Center)
        + Vector2.Distance(from.Right, to.Right) * to.HalfSize.Flat().Length
        + Vector3.Distance(from.HalfSize, to.HalfSize)
        + MathF.Abs(from.Radius - to.Radius);

    private Footprint? Measure()
    {
        Vector3 center = Node.TransformPoint(Center);
        Vector3 half = Vector3.Scale(Size, Node.WorldScale) / 2f;
        half = Vector3.Max(half, -half);
        if (!NavMesh.IsInRange(center) || !NavMesh.IsInRange(half))
            return null;
        if (Shape == NavObstacleShape.Capsule)
            return new(center, Vector2.Right, new(0f, half.Y, 0f), MathF.Max(half.X, half.Z));
        Vector2 right = Node.Right.Flat();
        return new(center, right.SqrLength > 1e-6f ? right.Normalized : Vector2.Right, half, 0f);
    }
}
