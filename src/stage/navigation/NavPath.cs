namespace Stage.Navigation;

public enum NavPathStatus
{
    /// <summary>The path reaches its goal.</summary>
    Complete,

    /// <summary>The goal cannot be reached, and the path ends as near to it as possible.</summary>
    Partial,

    /// <summary>There is no path, because its start or goal is not near the mesh.</summary>
    Invalid,
}

/// <summary>A path over the navigation mesh. The same object can be filled again and again.</summary>
public sealed class NavPath
{
    internal List<NavCorner> Points { get; } = [];

    public NavPathStatus Status { get; internal set; } = NavPathStatus.Invalid;

    /// <summary>A new array of the corners, including the start and the end.</summary>
    public Vector3[] Corners => [.. Points.Select(corner => corner.Position)];

    /// <summary>Copies as many corners as fit, without allocating. Returns their number.</summary>
    public int GetCorners(Vector3[] into)
    {
        int count = Math.Min(into.Length, Points.Count);
        for (int i = 0; i < count; i++)
            into[i] = Points[i].Position;
        return count;
    }

    public void Clear()
    {
        Points.Clear();
        Status = NavPathStatus.Invalid;
    }

    internal void CopyFrom(NavPath other)
    {
        Points.Clear();
        Points.AddRange(other.Points);
        Status = other.Status;
    }
}
