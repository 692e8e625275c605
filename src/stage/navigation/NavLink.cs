namespace Stage.Navigation;

/// <summary>An off-mesh link: a jump or a ladder between two points of one surface that paths may take.</summary>
public sealed class NavLink : Behaviour
{
    /// <summary>Where the link starts, in the object's space.</summary>
    public Vector3 From { get; set; }

    /// <summary>Where the link ends, in the object's space.</summary>
    public Vector3 To { get; set; } = Vector3.Forward;
    public bool IsBidirectional { get; set; } = true;

    /// <summary>The name of the area whose mask bit and cost apply to the link.</summary>
    public string Area { get; set; } = "Jump";

    public Vector3 WorldFrom => Node.TransformPoint(From);
    public Vector3 WorldTo => Node.TransformPoint(To);

    private (Vector3, Vector3, bool, string) placed;

    /// <summary>Returns true if the link has moved or changed since the last call.</summary>
    internal bool PollChange()
    {
        var before = placed;
        placed = (WorldFrom, WorldTo, IsBidirectional, Area);
        return placed != before && NavMesh.IsInRange(WorldFrom) && NavMesh.IsInRange(WorldTo);
    }

    internal void AddTo(NavQuery query)
    {
        int area = Math.Max(NavMesh.GetAreaFromName(Area), NavMesh.Walkable);
        if (
            query.FindNearest(WorldFrom, NavMesh.SnapExtents, new()) is not { } from
            || query.FindNearest(WorldTo, NavMesh.SnapExtents, new()) is not { } to
        )
            return;
        query.Jumps.Add(new(from, to, area, this));
        if (IsBidirectional)
            query.Jumps.Add(new(to, from, area, this));
    }

    private protected override void Joined()
    {
        PollChange();
        StageHost.Current.Navigation.Links.Add(this);
        StageHost.Current.Navigation.InvalidateLinks();
    }

    private protected override void Left()
    {
        if (StageHost.Current.Navigation.Links.Remove(this))
            StageHost.Current.Navigation.InvalidateLinks();
    }
}
