namespace Tweening;

/// <summary>A tween of a single value. Values are boxed here, for callers that do not know their type.</summary>
public abstract class Tweener : Tween
{
    private protected Tweener() { }

    internal bool IsRelative { get; private protected set; }
    private protected bool IsSpeedBased;

    private bool IsLengthUnknown => IsSpeedBased && !HasBegun && IsActive;

    /// <summary>
    /// Until a speed-based tween knows its way, one second stands in for its duration. Even without any way it takes an
    /// instant, so that what a sequence has after it still lies ahead.
    /// </summary>
    internal override double Length =>
        IsLengthUnknown ? Delay + 1
        : IsSpeedBased ? Math.Max(base.Length, Delay + 1e-6)
        : base.Length;

    internal override double? LengthKnownAt => IsLengthUnknown ? Delay : null;

    /// <summary>Makes the end value an offset from the value at the tween's start.</summary>
    public Tweener SetRelative(bool relative = true)
    {
        IsRelative = relative;
        return this;
    }

    /// <summary>Treats the duration as a speed in units per second.</summary>
    public Tweener SetSpeedBased(bool speedBased = true)
    {
        IsSpeedBased = speedBased;
        return this;
    }

    /// <summary>
    /// Swaps the ends: the value jumps to the given end value at once and tweens back to its current one.
    /// </summary>
    public abstract Tweener From();

    /// <summary>Starts from this value instead of the current one, and applies it at once.</summary>
    public abstract Tweener From(object start);

    /// <summary>Restarts the tween with another end value, from its old start or from the current value.</summary>
    /// <param name="duration">A negative value keeps the current duration.</param>
    public abstract Tweener ChangeEndValue(object end, float duration = -1f, bool fromNow = false);
    public abstract Tweener ChangeStartValue(object start, float duration = -1f);
    public abstract Tweener ChangeValues(object start, object end, float duration = -1f);
}
