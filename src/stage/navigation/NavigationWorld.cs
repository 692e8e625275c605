namespace Stage.Navigation;

/// <summary>
/// Holds the active surfaces, links, obstacles and agents. Each frame, after tweens and before timelines, it carves the
/// obstacles that changed and moves the agents.
/// </summary>
internal sealed class NavigationWorld
{
    private readonly Crowd crowd = new();

    public List<NavSurface> Surfaces { get; } = [];
    public List<NavLink> Links { get; } = [];
    public List<NavObstacle> Obstacles { get; } = [];
    public List<NavAgent> Agents { get; } = [];

    internal void Run()
    {
        float delta = Time.Delta;
        foreach (NavLink link in Links)
            if (link.PollChange())
                InvalidateLinks();
        foreach (NavObstacle obstacle in Obstacles)
            obstacle.Update(delta);
        if (delta > 0f)
            crowd.Step(Agents, Obstacles, delta);
    }

    /// <summary>Finds the nearest point on all surfaces of the filter's agent type.</summary>
    public (NavQuery Query, NavLocation Location)? FindNearest(Vector3 point, Vector3 extents, in NavFilter filter)
    {
        (NavQuery, NavLocation)? nearest = null;
        float least = float.PositiveInfinity;
        foreach (NavSurface surface in Surfaces)
        {
            if (surface.Data == null || surface.Data.AgentTypeId != filter.AgentTypeId)
                continue;
            NavQuery query = surface.Query ??= WithLinks(Carve(surface.Data.Graph));
            if (query.FindNearest(point, extents, filter) is { } found && (found.Position - point).Length < least)
                (nearest, least) = ((query, found), (found.Position - point).Length);
        }
        return nearest;
    }

    /// <summary>The surface that a query belongs to, or null if the mesh has changed or gone since.</summary>
    public NavSurface? SurfaceOf(NavQuery? query)
    {
        foreach (NavSurface surface in Surfaces)
            if (query is not null && surface.Query == query && surface.Data != null)
                return surface;
        return null;
    }

    /// <summary>Invalidates the surfaces under an obstacle, so that they are carved again when next needed.</summary>
    public void InvalidateUnder(Footprint? obstacle)
    {
        foreach (NavSurface surface in Surfaces)
            if (obstacle is { } footprint && surface.Query is { } query && Touches(query.Graph.Grid, footprint))
                surface.Invalidate();
    }

    public void InvalidateLinks()
    {
        foreach (NavSurface surface in Surfaces)
            if (surface.Query is { } old)
                surface.Query = WithLinks(old.Graph);
    }

    private static bool Touches(NavGrid grid, Footprint obstacle)
    {
        var (left, near, right, far) = grid.CellsUnder(obstacle.BoundsWith(grid.AgentRadius));
        return left <= right && near <= far;
    }

    private NavGraph Carve(NavGraph baked)
    {
        Footprint[] holes =
        [
            .. Obstacles
                .Select(obstacle => obstacle.Carved)
                .OfType<Footprint>()
                .Where(hole => Touches(baked.Grid, hole)),
        ];
        return holes.Length == 0 ? baked : new(baked.Floors.Without(holes));
    }

    private NavQuery WithLinks(NavGraph graph)
    {
        NavQuery query = new(graph);
        foreach (NavLink link in Links)
            link.AddTo(query);
        return query;
    }
}
