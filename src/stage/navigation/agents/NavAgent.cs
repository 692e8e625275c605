namespace Stage.Navigation;

/// <summary>
/// Walks its object over the navigation mesh to a destination, avoiding other agents and obstacles. Paths are found
/// inside the call that asks for them. Settings that are negative or NaN throw; such destinations are refused.
/// </summary>
public sealed partial class NavAgent : Behaviour
{
    private NavFilter filter = new();

    public int AgentTypeId
    {
        get => filter.AgentTypeId;
        set
        {
            filter.AgentTypeId = value;
            query = null;
        }
    }

    /// <summary>One bit for each area that the agent may enter.</summary>
    public int AreaMask
    {
        get => filter.AreaMask;
        set
        {
            IsPathStale |= HasPath && value != filter.AreaMask;
            filter.AreaMask = value;
        }
    }

    /// <summary>The distance that it keeps from agents and obstacles. The distance from walls is baked.</summary>
    public float Radius
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    } = 0.5f;

    public float Height
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    } = 2f;

    /// <summary>The height of the object's origin above the mesh.</summary>
    public float BaseOffset
    {
        get;
        set => field = NavMesh.RequireInRange(Vector3.Up * value).Y;
    }

    /// <summary>The top speed in metres per second.</summary>
    public float Speed
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    } = 3.5f;

    /// <summary>The top turning speed in degrees per second.</summary>
    public float AngularSpeed
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    } = 120f;

    public float Acceleration
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    } = 8f;

    /// <summary>The agent stops when the rest of its path is this short.</summary>
    public float StoppingDistance
    {
        get;
        set => field = NavMesh.RequireAmount(value);
    }

    /// <summary>Slows down before the destination. Otherwise the agent arrives at full speed.</summary>
    public bool AutoBraking { get; set; } = true;

    /// <summary>Finds a new path when the current one becomes stale.</summary>
    public bool AutoRepath { get; set; } = true;

    /// <summary>Crosses links in a straight line. Otherwise it waits at each for <see cref="CompleteLink"/>.</summary>
    public bool AutoTraverseLinks { get; set; } = true;

    /// <summary>Moves the object. Otherwise only <see cref="NextPosition"/> moves.</summary>
    public bool UpdatePosition { get; set; } = true;

    /// <summary>Turns the object towards its velocity.</summary>
    public bool UpdateRotation { get; set; } = true;

    /// <summary>Sets the object upright when it turns. Otherwise it keeps its tilt.</summary>
    public bool UpdateUpAxis { get; set; } = true;
    public ObstacleAvoidance ObstacleAvoidance { get; set; } = ObstacleAvoidance.High;

    /// <summary>An agent gives way only to those with the same or a lower number.</summary>
    public int AvoidancePriority { get; set; } = 50;

    /// <summary>Halts the agent without dropping its path.</summary>
    [NotAuthored]
    public bool IsStopped { get; set; }

    [NotAuthored]
    public Vector3 Velocity
    {
        get;
        set => field = NavMesh.RequireInRange(value);
    }

    /// <summary>The point on the mesh that the agent is heading for, or its own position before it had any.</summary>
    [NotAuthored]
    public Vector3 Destination
    {
        get => destination ?? NextPosition;
        set => SetDestination(value);
    }

    /// <summary>The simulated position. Setting it moves the agent there as far as walls allow.</summary>
    [NotAuthored]
    public Vector3 NextPosition
    {
        get => Attach() ? Feet + Vector3.Up * BaseOffset : Node.Position;
        set => Move(value - NextPosition);
    }

    /// <summary>A copy of the rest of the path, from the agent's position on.</summary>
    [NotAuthored]
    public NavPath Path
    {
        get
        {
            NavPath rest = new() { Status = path.Status };
            if (HasPath)
                rest.Points.AddRange([new(Feet), .. path.Points.Skip(nextCorner)]);
            return rest;
        }
        set => SetPath(value);
    }

    public bool IsOnNavMesh => Attach();

    /// <summary>The surface that the agent stands on, or null.</summary>
    public NavSurface? Surface => Attach() ? World.SurfaceOf(query) : null;

    /// <summary>
    /// True until the agent has arrived: at the end of its path, at its stopping distance from there, or as near as those
    /// let it who already stand there.
    /// </summary>
    public bool HasPath => nextCorner < path.Points.Count;

    /// <summary>Always false, because paths are found at once.</summary>
    public bool PathPending => false;

    /// <summary>True if the mesh or the area mask has changed since the path was found.</summary>
    public bool IsPathStale { get; private set; }
    public NavPathStatus PathStatus => path.Status;

    /// <summary>Where the path ends. On a partial path this differs from the destination.</summary>
    public Vector3 PathEnd => path.Points.Count > 0 ? path.Points[^1].Position : NextPosition;

    /// <summary>The next corner of the path.</summary>
    public Vector3 SteeringTarget => HasPath ? path.Points[nextCorner].Position : NextPosition;

    /// <summary>The velocity that follows the path, before avoidance and acceleration.</summary>
    public Vector3 DesiredVelocity { get; private set; }

    /// <summary>The length of the rest of the path, measured on the ground plane.</summary>
    public float RemainingDistance
    {
        get
        {
            float distance = 0f;
            for (int i = nextCorner; i < path.Points.Count; i++)
                distance += (path.Points[i].Position - (i == nextCorner ? Feet : path.Points[i - 1].Position))
                    .Flat()
                    .Length;
            return distance;
        }
    }

    public bool IsOnLink => jump is not null;

    /// <summary>The link that the agent is crossing or waiting at, or null.</summary>
    public NavLink? CurrentLink => jump?.Link;

    /// <summary>The next link on the path, or null.</summary>
    public NavLink? NextLink =>
        path.Points.Skip(nextCorner).FirstOrDefault(corner => corner.Jump is not null).Jump?.Link;

    public float GetAreaCost(int area) => filter.GetAreaCost(area);

    /// <summary>Sets the factor, at least 1, on distances in an area for this agent's next paths.</summary>
    public void SetAreaCost(int area, float cost) => filter.SetAreaCost(area, cost);

    /// <summary>
    /// Heads for the mesh point nearest to a target. Returns false, and keeps its path, if there is none.
    /// </summary>
    public bool SetDestination(Vector3 target)
    {
        if (!Attach() || World.FindNearest(target, Anywhere, filter) is not var (_, goal))
            return false;
        if (!(Vector3.Distance(restingGoal, goal.Position) < Radius / 4f))
            (restingGoal, restingTime) = (goal.Position, 0f);
        destination = goal.Position;
        requested = target;
        Repath();
        return true;
    }

    /// <summary>Finds a path from the agent to a target without following it.</summary>
    public bool CalculatePath(Vector3 target, NavPath into)
    {
        into.Clear();
        return Attach() && NavMesh.CalculatePath(query!, location, target, Anywhere, filter, into);
    }

    /// <summary>
    /// Follows a path that was found before. An invalid one clears the agent's path and returns false.
    /// </summary>
    public bool SetPath(NavPath given)
    {
        ResetPath();
        if (!Attach() || given.Points.Count == 0)
            return false;
        path.CopyFrom(given);
        nextCorner = IsOnLink ? 0 : 1;
        destination = requested = PathEnd;
        return true;
    }

    public void ResetPath()
    {
        path.Clear();
        IsPathStale = false;
        destination = null;
        advance = stalledTime = 0f;
    }

    /// <summary>
    /// Puts the agent on the mesh near a position and clears its path. Returns false if no mesh is near.
    /// </summary>
    public bool Warp(Vector3 position)
    {
        if (!IsActiveAndEnabled || !PlaceAt(position - Vector3.Up * BaseOffset))
            return false;
        ResetPath();
        Velocity = Vector3.Zero;
        Node.Position = written = Feet + Vector3.Up * BaseOffset;
        return true;
    }

    /// <summary>Moves the agent by an offset, sliding along walls. It keeps its destination.</summary>
    public void Move(Vector3 offset)
    {
        if (!NavMesh.IsInRange(offset) || !Attach() || IsOnLink)
            return;
        Slide(offset.Flat());
        WriteNode();
    }

    /// <summary>Puts the agent at the far end of its current link, from where it goes on.</summary>
    public void CompleteLink()
    {
        if (jump is not { } crossed)
            return;
        jump = null;
        if (!PlaceAt(crossed.To.Position))
            query = null;
        else
            WriteNode();
    }

    /// <summary>Enables or disables the current link, for example to keep other agents off it.</summary>
    public void ActivateCurrentLink(bool activated)
    {
        if (CurrentLink != null)
            CurrentLink.Enabled = activated;
    }

    /// <summary>Looks straight along the mesh towards a target. Returns true if a wall is in the way.</summary>
    public bool Raycast(Vector3 target, out NavHit hit)
    {
        hit = Attach() ? NavHit.At(query!, query!.Raycast(location, target, filter), Feet) : default;
        return hit.Hit;
    }

    /// <summary>Finds the nearest edge of the part of the mesh that the agent may enter.</summary>
    public bool FindClosestEdge(out NavHit hit)
    {
        hit = Attach() ? NavHit.At(query!, query!.FindClosestWall(location, filter), Feet) : default;
        return hit.Hit;
    }

    /// <summary>
    /// Looks a distance ahead along the path, entering only the areas of a mask. Returns true if the path ends or
    /// leaves those areas sooner.
    /// </summary>
    public bool SamplePathPosition(int areaMask, float maxDistance, out NavHit hit)
    {
        hit = default;
        if (!Attach())
            return true;
        NavFilter within = filter with { AreaMask = areaMask & AreaMask };
        NavRayEnd end = new(location, Vector2.Zero);
        float left = maxDistance = NavMesh.RequireAmount(maxDistance);
        for (int i = nextCorner; i < path.Points.Count && left > Reached && !end.HitWall; i++)
        {
            Vector2 from = end.Location.Position.Flat();
            end = query!.Raycast(
                end.Location,
                Vector3.MoveTowards(from.Raised(), path.Points[i].Position with { Y = 0f }, left),
                within
            );
            left -= Vector2.Distance(from, end.Location.Position.Flat());
            if (path.Points[i].Jump is not null)
                break;
        }
        hit = NavHit.At(query!, end, Feet) with { Distance = maxDistance - left, Hit = left > Reached };
        return hit.Hit;
    }
}
