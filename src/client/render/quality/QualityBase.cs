using Zembrano;

/// <summary>
/// A component with a quality level of its own, registered with the <see cref="QualityManager"/> while it lives.
/// </summary>
public class QualityBase : ScriptComponent
{
    /// <summary>Unlike the global tiers, a higher number is better here.</summary>
    public enum EQualityLevel
    {
        Low = 0,
        middle = 1,
        High = 2,
    }

    [NotAuthored]
    public virtual EQualityLevel QualityLevel { get; set; }

    /// <summary>Releases what the unit holds; called when it is destroyed.</summary>
    public virtual void Clear() { }

    protected override void WhenCreated() => QualityManager.Instance.Register(this);

    protected override void WhenDestroyed()
    {
        Clear();
        QualityManager.Instance.Remove(this);
    }
}
