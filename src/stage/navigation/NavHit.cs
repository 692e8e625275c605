namespace Stage.Navigation;

/// <summary>The result of a query on the navigation mesh.</summary>
public struct NavHit
{
    public Vector3 Position;

    /// <summary>The normal of the wall that was found, or zero.</summary>
    public Vector3 Normal;

    /// <summary>The distance from the query's starting point.</summary>
    public float Distance;

    /// <summary>The bit of the area at the position.</summary>
    public int Mask;

    /// <summary>True if a point was found or a wall was met.</summary>
    public bool Hit;

    internal static NavHit At(NavQuery query, NavRayEnd end, Vector3 from) =>
        new()
        {
            Position = end.Location.Position,
            Normal = end.Normal.Raised(),
            Distance = Vector3.Distance(from, end.Location.Position),
            Mask = 1 << query.Graph.AreaOf(end.Location.Triangle),
            Hit = end.HitWall,
        };
}
