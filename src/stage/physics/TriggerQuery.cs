namespace Stage;

/// <summary>Whether a query finds triggers.</summary>
public enum TriggerQuery
{
    /// <summary>As <see cref="Physics.QueriesHitTriggers"/> says.</summary>
    Default,
    Ignore,
    Collide,
}
