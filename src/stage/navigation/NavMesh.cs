namespace Stage.Navigation;

/// <summary>Queries on the navigation meshes of the active <see cref="NavSurface"/> components.</summary>
public static class NavMesh
{
    public const int AllAreas = -1;
    internal const int MaxAreas = 32;
    internal const int Walkable = 0;
    internal const int NotWalkable = 1;

    private static readonly string[] AgentTypes = ["Humanoid", "Humanoid_Road"];
    private static readonly string[] Areas = ["Walkable", "NotWalkable", "Jump", "Road", "Rough", "Water", "Door"];

    /// <summary>How far from the mesh the ends of a path or ray, and agents, may be.</summary>
    internal static readonly Vector3 SnapExtents = new(2f, 4f, 2f);

    private static NavigationWorld World => StageHost.Current.Navigation;

    /// <summary>The agent types have the IDs from 0 to one less than this.</summary>
    public static int AgentTypeCount => AgentTypes.Length;

    /// <summary>Returns an empty string for an unknown ID.</summary>
    public static string GetAgentTypeName(int id) => AgentTypes.ElementAtOrDefault(id) ?? "";

    /// <summary>Returns -1 for an unknown name.</summary>
    public static int GetAgentTypeId(string name) => Array.IndexOf(AgentTypes, name);

    /// <summary>Returns the index of an area, or -1 for an unknown name.</summary>
    public static int GetAreaFromName(string name) => Array.IndexOf(Areas, name);

    /// <summary>Finds the nearest point on the default agent type's mesh within a distance.</summary>
    public static bool SamplePosition(Vector3 point, out NavHit hit, float maxDistance, int areaMask) =>
        SamplePosition(point, out hit, maxDistance, new NavFilter { AreaMask = areaMask });

    public static bool SamplePosition(Vector3 point, out NavHit hit, float maxDistance, NavFilter filter)
    {
        hit = default;
        if (World.FindNearest(point, Vector3.One * maxDistance, filter) is not var (query, location))
            return false;
        NavHit found = NavHit.At(query, new(location, Vector2.Zero), point) with { Hit = true };
        if (found.Distance <= maxDistance)
            hit = found;
        return hit.Hit;
    }

    /// <summary>Fills the path. Returns true if it is complete or partial.</summary>
    public static bool CalculatePath(Vector3 from, Vector3 to, NavFilter filter, NavPath path)
    {
        path.Clear();
        return World.FindNearest(from, SnapExtents, filter) is var (query, start)
            && CalculatePath(query, start, to, SnapExtents, filter, path);
    }

    /// <summary>
    /// Walks straight along the mesh. Returns true if a wall is in the way or the start is off the mesh.
    /// </summary>
    public static bool Raycast(Vector3 from, Vector3 to, out NavHit hit, NavFilter filter)
    {
        hit =
            IsInRange(to) && World.FindNearest(from, SnapExtents, filter) is var (query, start)
                ? NavHit.At(query, query.Raycast(start, to, filter), start.Position)
                : new() { Position = from, Hit = true };
        return hit.Hit;
    }

    internal static bool CalculatePath(
        NavQuery query,
        NavLocation start,
        Vector3 to,
        Vector3 extents,
        in NavFilter filter,
        NavPath path
    )
    {
        if (World.FindNearest(to, extents, filter) is not var (goalQuery, goal))
            return false;
        // Surfaces are not joined, so a goal on another one can only be approached.
        if (goalQuery != query)
            goal = new(-1, query.Graph.Grid.ToCells(goal.Position), goal.Position);
        path.Status = query.FindPath(start, goal, filter, path.Points) ? NavPathStatus.Complete : NavPathStatus.Partial;
        return true;
    }

    /// <summary>False for NaN, infinity and coordinates that no mesh can have.</summary>
    internal static bool IsInRange(Vector3 point) => point.Length < 4f * NavGrid.MaxCoordinate;

    /// <summary>Checks a length, speed or time that a script or an author sets.</summary>
    internal static float RequireAmount(float value) =>
        value >= 0f
            ? MathF.Min(value, NavGrid.MaxCoordinate)
            : throw new ArgumentException($"{value} is not 0 or more.");

    internal static Vector3 RequireInRange(Vector3 value) =>
        IsInRange(value) ? value : throw new ArgumentException($"{value} is out of range.");

    internal static int RequireArea(string name) =>
        GetAreaFromName(name) is >= 0 and var area
            ? area
            : throw new ArgumentException($"There is no area \"{name}\". There are {string.Join(", ", Areas)}.");
}
