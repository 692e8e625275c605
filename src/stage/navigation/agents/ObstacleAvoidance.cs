namespace Stage.Navigation;

/// <summary>How far ahead an agent looks for other agents and obstacles. With None it walks through them.</summary>
public enum ObstacleAvoidance
{
    None,
    Low,
    Medium,
    Good,
    High,
}
