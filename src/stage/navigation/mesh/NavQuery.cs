namespace Stage.Navigation;

/// <summary>Where a ray along the mesh stopped.</summary>
/// <param name="Normal">The horizontal normal of the wall that it met, or zero if it reached its end.</param>
internal readonly record struct NavRayEnd(NavLocation Location, Vector2 Normal)
{
    public bool HitWall => Normal != Vector2.Zero;
}

/// <summary>
/// The queries on one navigation mesh: nearest points, rays and paths. It reuses its buffers, so it serves one thread.
/// Points that are not finite are never on the mesh.
/// </summary>
internal sealed partial class NavQuery(NavGraph graph)
{
    /// <summary>
    /// A point this close to a line, in cells, counts as on it. It covers rounding in world coordinates.
    /// </summary>
    private const float Tolerance = 2e-3f;

    /// <summary>
    /// The error of a computed world position for each metre from the origin: two units in the last place.
    /// </summary>
    private const float RelativeRounding = 2.4e-7f;

    public NavGraph Graph => graph;

    /// <summary>
    /// Finds the nearest point within a box of these half-extents. On a slope the point straight above or below is
    /// preferred to a nearer one further uphill, so that a rough height does not move the result sideways.
    /// </summary>
    public NavLocation? FindNearest(Vector3 point, Vector3 extents, in NavFilter filter)
    {
        if (!NavMesh.IsInRange(point) || !(extents.X >= 0f && extents.Y >= 0f && extents.Z >= 0f))
            return null;
        NavGrid grid = graph.Grid;
        extents =
            Vector3.Min(extents, Vector3.One * 4f * NavGrid.MaxCoordinate) + Vector3.One * (Tolerance * grid.Cell);
        Nearest nearest = new(point, extents);
        // The search grows, so that a large box costs nothing extra when the mesh is near.
        for (float reach = grid.Cell; ; reach *= 4f)
        {
            Search(ref nearest, Vector3.Min(extents, Vector3.One * reach), filter);
            if (nearest.Distance <= reach || reach >= MathF.Max(extents.X, extents.Z))
                break;
        }
        if (nearest is not { Location: { } best, Plumb: { } plumb } || best == plumb)
            return nearest.Location;
        float aside = Vector2.Distance(best.Position.Flat(), point.Flat());
        if (MathF.Abs(plumb.Position.Y - best.Position.Y) > 2f * aside)
            return best;
        // A point that is level with another floor, such as a bridge or a ledge beside it, belongs to that floor.
        bool isOnOtherFloor =
            MathF.Abs(best.Position.Y - point.Y) <= grid.AgentHeight / 2f
            && Vector3.Distance(Raycast(plumb, best.Position, filter).Location.Position, best.Position) > grid.Cell;
        return isOnOtherFloor ? best : plumb;
    }

    /// <summary>
    /// Walks along the surface towards a point, ignoring its height, until it is reached or a wall is met.
    /// </summary>
    public NavRayEnd Raycast(NavLocation from, Vector3 target, in NavFilter filter)
    {
        Vector2 to = graph.Grid.ToCells(target);
        float length = Vector2.Distance(from.At, to);
        if (!(length > 0f && float.IsFinite(length)))
            return new(from, Vector2.Zero);

        Vector2 direction = (to - from.At) / length;
        int triangle = TriangleAhead(from, direction, filter, out _);
        float travelled = 0f;
        float rounding = Tolerance + from.Position.Length * RelativeRounding / graph.Grid.Cell;
        for (int steps = 0; steps <= graph.TriangleCount; steps++)
        {
            int exit = FindExit(triangle, from.At, to, length, filter, out float distance);
            if (exit < 0)
                break;
            travelled = MathF.Max(travelled, MathF.Min(distance, length));
            if (distance >= length - Tolerance)
                break;
            int twin = graph.Cross(exit, filter);
            if (twin >= 0)
            {
                triangle = twin / 3;
                continue;
            }
            // A short ray along a wall can cross it by rounding alone. It follows the wall as far as that goes.
            bool endsOnWallLine = MathF.Abs(Vector2.Dot(to - graph.Start(exit), InwardNormal(exit))) <= rounding;
            Vector2 reached = endsOnWallLine ? to : from.At + direction * travelled;
            NavLocation onWall = graph.Locate(
                triangle,
                Planar.ClosestOnSegment(reached, graph.Start(exit), graph.End(exit))
            );
            if (Vector2.Distance(onWall.At, to) <= rounding)
                return new(onWall, Vector2.Zero);
            // A ray that only grazes the wall's corner goes on in a triangle on the corner's open side.
            int beyond = TriangleAhead(onWall, direction, filter, out bool isOpen);
            if (!isOpen || beyond == triangle)
                return new(onWall, InwardNormal(exit));
            triangle = beyond;
        }
        return new(graph.Locate(triangle, graph.ClosestPoint(triangle, from.At + direction * travelled)), Vector2.Zero);
    }

    /// <summary>Moves towards a point, sliding along the walls in the way.</summary>
    public NavRayEnd Slide(NavLocation from, Vector3 target, in NavFilter filter)
    {
        NavRayEnd end = Raycast(from, target, filter);
        Vector2 firstNormal = end.Normal;
        for (int slides = 0; slides < 2 && end.HitWall; slides++)
        {
            target =
                end.Location.Position + Vector3.Project(target - end.Location.Position, end.Normal.Left().Raised());
            end = Raycast(end.Location, target, filter);
        }
        return end with { Normal = firstNormal };
    }

    /// <summary>Finds the nearest wall that can be reached from a location.</summary>
    public NavRayEnd FindClosestWall(NavLocation from, in NavFilter filter)
    {
        BeginSearch();
        for (int edge = 3 * from.Triangle; edge < 3 * from.Triangle + 3; edge++)
            Offer(edge);
        while (open.TryDequeue(out int edge, out _))
        {
            int twin = graph.Cross(edge, filter);
            if (twin < 0)
                return new(graph.Locate(edge / 3, nodes[edge].At), InwardNormal(edge));
            Offer(NavGraph.NextEdge(twin));
            Offer(NavGraph.NextEdge(NavGraph.NextEdge(twin)));
        }
        return new(from, Vector2.Zero);

        void Offer(int edge)
        {
            if (nodes[edge].Search == search)
                return;
            nodes[edge] = new()
            {
                Search = search,
                At = Planar.ClosestOnSegment(from.At, graph.Start(edge), graph.End(edge)),
            };
            open.Enqueue(edge, Vector2.Distance(nodes[edge].At, from.At));
        }
    }

    private Vector2 InwardNormal(int edge) => (graph.End(edge) - graph.Start(edge)).Left().Normalized;

    private void Search(ref Nearest nearest, Vector3 reach, in NavFilter filter)
    {
        NavGrid grid = graph.Grid;
        var (left, near, right, far) = grid.CellsUnder(new(nearest.Point, reach * 2f));
        if (left > right || near > far)
            return;
        Vector2 at = grid.ToCells(nearest.Point);
        for (int z = near / NavGraph.BucketSize; z <= far / NavGraph.BucketSize; z++)
        for (int x = left / NavGraph.BucketSize; x <= right / NavGraph.BucketSize; x++)
        {
            if (graph.InBucket(x, z) is not { } triangles)
                continue;
            foreach (int triangle in triangles)
            {
                Vector2 closest = graph.ClosestPoint(triangle, at);
                if (Vector2.Distance(closest, at) * grid.Cell <= nearest.Distance && graph.Accepts(triangle, filter))
                    nearest.Offer(graph.Locate(triangle, closest), closest == at);
            }
        }
    }

    /// <summary>A location on a vertex belongs to several triangles. This picks the one that a ray enters.</summary>
    /// <param name="isOpen">False if the ray leaves the mesh right there, so that it enters none.</param>
    private int TriangleAhead(NavLocation from, Vector2 direction, in NavFilter filter, out bool isOpen)
    {
        Vector2 ahead = from.At + direction * (8f * Tolerance);
        isOpen = graph.ClosestPoint(from.Triangle, ahead) == ahead;
        if (isOpen)
            return from.Triangle;
        var (best, least) = (from.Triangle, Vector2.Distance(graph.ClosestPoint(from.Triangle, ahead), ahead));
        for (int first = 3 * from.Triangle; first < 3 * from.Triangle + 3; first++)
        {
            // Goes round the vertex, across the edges that touch the location.
            int edge = first;
            while (LiesOn(edge, from.At) && graph.Cross(edge, filter) is >= 0 and var twin && twin / 3 != from.Triangle)
            {
                float distance = Vector2.Distance(graph.ClosestPoint(twin / 3, ahead), ahead);
                if (distance < least)
                    (best, least) = (twin / 3, distance);
                bool pivotsOnStart = (graph.Start(first) - from.At).SqrLength < (graph.End(first) - from.At).SqrLength;
                edge = pivotsOnStart ? NavGraph.NextEdge(twin) : NavGraph.NextEdge(NavGraph.NextEdge(twin));
            }
        }
        isOpen = least <= Tolerance / 4f;
        return best;
    }

    /// <summary>
    /// The edge through which a ray leaves a triangle, or -1. A ray through a vertex takes the edge that is open, and a
    /// ray along a wall does not hit it.
    /// </summary>
    private int FindExit(int triangle, Vector2 from, Vector2 to, float length, in NavFilter filter, out float distance)
    {
        int exit = -1;
        distance = 0f;
        for (int edge = 3 * triangle; edge < 3 * triangle + 3; edge++)
        {
            var (start, end) = (graph.Start(edge), graph.End(edge));
            double startSide = Planar.Turn(from, to, start) / length;
            double endSide = Planar.Turn(from, to, end) / length;
            if (startSide > Tolerance || endSide < -Tolerance || endSide <= startSide)
                continue;
            bool isAlongRay = startSide >= -Tolerance && endSide <= Tolerance;
            if (isAlongRay || (exit >= 0 && graph.Cross(edge, filter) < 0))
                continue;
            exit = edge;
            Vector2 crossing = Vector2.Lerp(start, end, (float)(startSide / (startSide - endSide)));
            distance = Vector2.Dot(crossing - from, to - from) / length;
        }
        return exit;
    }

    /// <summary>The best candidates of a nearest-point search so far.</summary>
    private struct Nearest(Vector3 point, Vector3 extents)
    {
        private float plumbDistance = float.MaxValue;

        public readonly Vector3 Point => point;
        public NavLocation? Location { get; private set; }
        public float Distance { get; private set; } = float.MaxValue;

        /// <summary>The nearest candidate that lies straight above or below the point.</summary>
        public NavLocation? Plumb { get; private set; }

        public void Offer(NavLocation candidate, bool isPlumb)
        {
            Vector3 offset = candidate.Position - point;
            bool isBeside = MathF.Abs(offset.X) > extents.X || MathF.Abs(offset.Z) > extents.Z;
            if ((isBeside && !isPlumb) || MathF.Abs(offset.Y) > extents.Y)
                return;
            if (offset.Length < Distance)
                (Location, Distance) = (candidate, offset.Length);
            if (isPlumb && offset.Length < plumbDistance)
                (Plumb, plumbDistance) = (candidate, offset.Length);
        }
    }
}
