namespace Tweening;

/// <summary>
/// A tween of a single value. Values are handed over as objects here, for callers who do not know their kind.
/// </summary>
public abstract class Tweener : Tween
{
    private protected Tweener() { }

    private protected bool IsRelative;
    private protected bool IsSpeedBased;

    /// <summary>The end value counts from where the value stands when the tween begins.</summary>
    public Tweener SetRelative(bool relative = true)
    {
        IsRelative = relative;
        return this;
    }

    /// <summary>The duration is a speed instead, in units a second.</summary>
    public Tweener SetSpeedBased(bool speedBased = true)
    {
        IsSpeedBased = speedBased;
        return this;
    }

    /// <summary>Runs from the given end value to where the value stands now, and shows it there at once.</summary>
    public abstract Tweener From();

    /// <summary>Starts from this value instead of the present one, and shows it at once.</summary>
    public abstract Tweener From(object start);

    /// <summary>
    /// Goes on to another end, from the start that it had or from where the value stands now; the time begins anew.
    /// </summary>
    /// <param name="duration">Below 0: as before.</param>
    public abstract Tweener ChangeEndValue(object end, float duration = -1f, bool fromNow = false);
    public abstract Tweener ChangeStartValue(object start, float duration = -1f);
    public abstract Tweener ChangeValues(object start, object end, float duration = -1f);
}
