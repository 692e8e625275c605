namespace Stage.Navigation;

/// <summary>The agent that a navigation mesh is baked for, and how finely. Lengths are in metres.</summary>
[Serializable]
public sealed class NavBakeSettings
{
    /// <summary>The name of the agent type that uses the mesh.</summary>
    public string Agent = "Humanoid";

    /// <summary>The side of a grid cell. Half the radius or less keeps doorways open.</summary>
    public float Cell = 0.25f;

    /// <summary>The distance that the mesh keeps from walls and ledges.</summary>
    public float Radius = 0.5f;

    /// <summary>The headroom that a floor needs.</summary>
    public float Height = 1.8f;

    /// <summary>The highest step that can be climbed. At most half the height counts.</summary>
    public float Step = 0.4f;

    /// <summary>The steepest walkable slope in degrees.</summary>
    public float Slope = 45f;

    /// <summary>How far, in cells, a straightened outline may stray from the grid. 0 keeps every corner.</summary>
    public float Simplify = 1.3f;

    /// <summary>If not empty, only floors inside a <see cref="NavArea"/> of one of these areas are kept.</summary>
    public string[] OnlyAreas = [];

    /// <summary>The largest height difference between two connected cells, on a step or on a slope.</summary>
    internal float Climb => MathF.Min(MathF.Max(Step, Cell * MathF.Tan(Slope * Maths.DegToRad)), Height * 0.48f);

    internal void Validate()
    {
        Require(Cell is >= 0.01f and <= 100f, "\"Cell\" lies between 0.01 and 100.");
        Require(Radius is >= 0f and <= 100f, "\"Radius\" lies between 0 and 100.");
        Require(Height is >= 0.1f and <= 100f, "\"Height\" lies between 0.1 and 100.");
        Require(Step >= 0f, "\"Step\" is not negative.");
        Require(Slope is >= 0f and <= 85f, "\"Slope\" lies between 0 and 85.");
        Require(Simplify is >= 0f and <= 10f, "\"Simplify\" lies between 0 and 10.");
        Require(NavMesh.GetAgentTypeId(Agent) >= 0, $"There is no agent type \"{Agent}\".");
        foreach (string area in OnlyAreas)
            NavMesh.RequireArea(area);
    }

    private static void Require(bool holds, string rule)
    {
        if (!holds)
            throw new ArgumentException(rule);
    }
}
