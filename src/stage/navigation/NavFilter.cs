namespace Stage.Navigation;

/// <summary>Which mesh a query uses, which of its areas it may enter, and what they cost.</summary>
public struct NavFilter()
{
    private const float MaxCost = 1e6f;

    /// <summary>
    /// Null while every area costs 1. It is replaced on change, so that copies of a filter stay apart.
    /// </summary>
    private float[]? costs;

    /// <summary>One bit for each area that may be entered.</summary>
    public int AreaMask { get; set; } = NavMesh.AllAreas;
    public int AgentTypeId { get; set; }

    /// <summary>A floor may be entered if it has at least one of these flags.</summary>
    public int Flags { get; set; } = -1;

    internal readonly bool HasCosts => costs is not null;

    public readonly float GetAreaCost(int area) => costs is null ? 1f : costs[area];

    /// <summary>Sets the factor on distances in an area. It is at least 1, which the search relies on.</summary>
    public void SetAreaCost(int area, float cost)
    {
        costs = [.. costs ?? Enumerable.Repeat(1f, NavMesh.MaxAreas)];
        costs[area] = cost > 1f ? MathF.Min(cost, MaxCost) : 1f;
    }
}
