namespace Stage.Navigation;

/// <summary>One direction of a <see cref="NavLink"/>, with its ends placed on the mesh.</summary>
internal readonly record struct NavJump(NavLocation From, NavLocation To, int Area, NavLink Link);

/// <summary>A corner of a path.</summary>
/// <param name="Jump">The link that leads from this corner to the next, or null if the way is walked.</param>
internal readonly record struct NavCorner(Vector3 Position, NavJump? Jump = null);

// Path finding: A* picks a corridor of triangles, and the funnel algorithm pulls the path through it taut.
internal sealed partial class NavQuery
{
    /// <summary>
    /// A way into a triangle. The nodes are the edges, then the start and the goal, then the landing of each jump.
    /// </summary>
    private struct Node
    {
        /// <summary>
        /// The number of the search that reached this node. It saves clearing all nodes for each search.
        /// </summary>
        public int Search;
        public int Parent;
        public int Triangle;
        public float Cost;
        public Vector2 At;
        public bool IsClosed;
    }

    private readonly PriorityQueue<int, float> open = new();
    private readonly List<int> closed = [];
    private readonly List<int> corridor = [];
    private Node[] nodes = [];
    private int search;

    /// <summary>The off-mesh links that paths may use.</summary>
    public List<NavJump> Jumps { get; } = [];

    private int StartNode => 3 * graph.TriangleCount;
    private int GoalNode => StartNode + 1;
    private int FirstJumpNode => StartNode + 2;

    /// <summary>
    /// Replaces the corners with a path that includes both ends. If the goal cannot be reached, the path leads as near
    /// to it as possible and the result is false. A goal with triangle -1 is never reached.
    /// </summary>
    public bool FindPath(NavLocation start, NavLocation goal, in NavFilter filter, List<NavCorner> corners)
    {
        corners.Clear();
        // The search only estimates lengths, and could lead around an obstacle although the goal is in plain sight.
        if (
            !filter.HasCosts
            && Raycast(start, goal.Position, filter) is { HitWall: false } ray
            && ray.Location.Triangle == goal.Triangle
        )
        {
            corners.AddRange(new(start.Position), new(goal.Position));
            return true;
        }

        bool isComplete = SearchCorridor(start, goal, filter);
        var (last, end) = isComplete ? (nodes[GoalNode].Parent, goal) : NearestReached(goal);
        corridor.Clear();
        for (int node = last; node != StartNode; node = nodes[node].Parent)
            corridor.Add(node);
        corridor.Reverse();

        int first = 0;
        for (int i = 0; i < corridor.Count; i++)
        {
            if (corridor[i] < FirstJumpNode)
                continue;
            NavJump jump = Jumps[corridor[i] - FirstJumpNode];
            PullTaut(start, jump.From, first, i, corners);
            corners[^1] = corners[^1] with { Jump = jump };
            (start, first) = (jump.To, i + 1);
        }
        PullTaut(start, end, first, corridor.Count, corners);
        return isComplete;
    }

    private void BeginSearch()
    {
        if (nodes.Length < FirstJumpNode + Jumps.Count)
            nodes = new Node[FirstJumpNode + Jumps.Count];
        search++;
        open.Clear();
        closed.Clear();
    }

    private bool SearchCorridor(NavLocation start, NavLocation goal, in NavFilter filter)
    {
        BeginSearch();
        Reach(StartNode, StartNode, start.Triangle, start.At, 0f, goal.At);
        while (open.TryDequeue(out int current, out _))
        {
            if (current == GoalNode)
                return true;
            if (nodes[current].IsClosed)
                continue;
            nodes[current].IsClosed = true;
            closed.Add(current);

            Node node = nodes[current];
            float rate = filter.GetAreaCost(graph.AreaOf(node.Triangle));
            if (node.Triangle == goal.Triangle)
                Reach(GoalNode, current, goal.Triangle, goal.At, CostTo(goal.At), goal.At);
            for (int edge = 3 * node.Triangle; edge < 3 * node.Triangle + 3; edge++)
            {
                int twin = edge == current ? -1 : graph.Cross(edge, filter);
                if (twin < 0)
                    continue;
                // Entering an edge at its nearest point estimates lengths far better than its middle does.
                Vector2 entry = Planar.ClosestOnSegment(node.At, graph.Start(edge), graph.End(edge));
                Reach(twin, current, twin / 3, entry, CostTo(entry), goal.At);
            }
            for (int i = 0; i < Jumps.Count; i++)
            {
                if (Jumps[i].From.Triangle != node.Triangle)
                    continue;
                var (from, to, area, _) = Jumps[i];
                if ((filter.AreaMask >> area & 1) == 0 || !graph.Accepts(to.Triangle, filter))
                    continue;
                float leap = Vector3.Distance(from.Position, to.Position) / graph.Grid.Cell * filter.GetAreaCost(area);
                Reach(FirstJumpNode + i, current, to.Triangle, to.At, CostTo(from.At) + leap, goal.At);
            }

            float CostTo(Vector2 point) => node.Cost + Vector2.Distance(node.At, point) * rate;
        }
        return false;
    }

    private void Reach(int index, int parent, int triangle, Vector2 at, float cost, Vector2 goal)
    {
        ref Node node = ref nodes[index];
        float estimate = cost + Vector2.Distance(at, goal);
        if (node.Search == search && (node.IsClosed || node.Cost + Vector2.Distance(node.At, goal) <= estimate))
            return;
        node = new()
        {
            Search = search,
            Parent = parent,
            Triangle = triangle,
            Cost = cost,
            At = at,
        };
        open.Enqueue(index, estimate);
    }

    private (int Node, NavLocation End) NearestReached(NavLocation goal)
    {
        (int, NavLocation) best = default;
        float least = float.PositiveInfinity;
        foreach (int node in closed)
        {
            Vector2 at = graph.ClosestPoint(nodes[node].Triangle, goal.At);
            if (Vector2.Distance(at, goal.At) * graph.Grid.Cell >= least)
                continue;
            NavLocation location = graph.Locate(nodes[node].Triangle, at);
            if (Vector3.Distance(location.Position, goal.Position) is var distance && distance < least)
                (best, least) = ((node, location), distance);
        }
        return best;
    }

    /// <summary>
    /// Adds the shortest path through the corridor's edges from <paramref name="first"/> up to before <paramref
    /// name="end"/>.
    /// </summary>
    private void PullTaut(NavLocation from, NavLocation to, int first, int end, List<NavCorner> corners)
    {
        corners.Add(new(from.Position));
        // Edges that pass through either end constrain nothing, and their sides are undefined there.
        while (first < end && LiesOn(corridor[first], from.At))
            first++;
        while (first < end && LiesOn(corridor[end - 1], to.At))
            end--;

        Vector2 apex = from.At;
        var left = (At: apex, Index: first);
        var right = left;
        for (int i = first; i <= end; i++)
        {
            // Seen by someone who enters a triangle, the edge starts on the left.
            var (newLeft, newRight) = i < end ? (graph.Start(corridor[i]), graph.End(corridor[i])) : (to.At, to.At);
            bool bendsLeft = Planar.Turn(apex, left.At, newRight) > 0;
            if (bendsLeft || Planar.Turn(apex, right.At, newLeft) < 0)
            {
                (apex, i) = bendsLeft ? left : right;
                corners.Add(new(graph.Locate(corridor[i] / 3, apex).Position));
                while (i + 1 < end && LiesOn(corridor[i + 1], apex))
                    i++;
                left = right = (apex, i);
                continue;
            }
            if (Planar.Turn(apex, left.At, newLeft) <= 0)
                left = (newLeft, i);
            if (Planar.Turn(apex, right.At, newRight) >= 0)
                right = (newRight, i);
        }
        corners.Add(new(to.Position));
    }

    private bool LiesOn(int edge, Vector2 point) =>
        Vector2.Distance(Planar.ClosestOnSegment(point, graph.Start(edge), graph.End(edge)), point) <= Tolerance;
}
