using Stage;

namespace Tweening;

/// <summary>A tween of a single value.</summary>
public abstract class Tweener : Tween
{
    private protected Tweener() { }

    private protected bool IsRelative, IsSpeedBased;

    /// <summary>The end value counts from where the value stands when the tween begins.</summary>
    public Tweener SetRelative(bool relative = true) { IsRelative = relative; return this; }
    /// <summary>The duration is a speed instead, in units a second.</summary>
    public Tweener SetSpeedBased(bool speedBased = true) { IsSpeedBased = speedBased; return this; }
}

/// <summary>Leads a value from where its getter finds it, when the tween begins, to an end.</summary>
public class TweenerCore<T> : Tweener
{
    private static readonly TweenValues<T> Values = TweenValues<T>.Known;

    private T? from;
    private bool hasFrom;

    /// <summary>Replaces the straight way: start and eased share give the value.</summary>
    internal Func<T, float, T>? Way;

    internal TweenerCore(TweenGetter<T> getter, TweenSetter<T> setter, T end, float duration)
    {
        (Getter, Setter, EndValue) = (getter, setter, end);
        PassLength = Seconds(duration);
    }

    public TweenGetter<T> Getter { get; set; }
    public TweenSetter<T> Setter { get; set; }
    public T StartValue { get; private set; } = default!;
    public T EndValue { get; private set; }

    /// <summary>Runs from the given end value to where the value stands now, and shows it there at once.</summary>
    public TweenerCore<T> From()
    {
        T now = Getter();
        if (IsRelative) EndValue = Values.Add(now, EndValue);
        IsRelative = false;
        (from, hasFrom, EndValue) = (EndValue, true, now);
        Setter(from);
        return this;
    }

    /// <summary>Starts from this value instead of the present one, and shows it at once.</summary>
    public TweenerCore<T> From(T start)
    {
        (from, hasFrom) = (start, true);
        Setter(start);
        return this;
    }

    /// <summary>Goes on to another end, from the start that it had or from where the value stands now; the time begins anew.</summary>
    public TweenerCore<T> ChangeEndValue(T end, float duration = -1f, bool fromNow = false) => Change(fromNow ? Getter() : StartValue, end, duration);
    public TweenerCore<T> ChangeStartValue(T start, float duration = -1f) => Change(start, EndValue, duration);
    public TweenerCore<T> ChangeValues(T start, T end, float duration = -1f) => Change(start, end, duration);

    private TweenerCore<T> Change(T start, T end, float duration)
    {
        if (duration >= 0f) PassLength = duration;
        EndValue = end;
        if (!HasBegun) return this;
        (StartValue, IsRelative) = (start, false);
        Restart(false);
        return this;
    }

    private protected override void Begin()
    {
        StartValue = hasFrom ? from! : Getter();
        if (IsRelative) EndValue = Values.Add(StartValue, EndValue);
        if (IsSpeedBased) PassLength = Seconds(Values.Size(Values.Subtract(EndValue, StartValue)) / (float)PassLength);
    }

    private protected override void Show(float share, int pass, bool callbacks)
    {
        if (LoopType == LoopType.Yoyo && pass % 2 == 1) share = 1f - share;
        float eased = Eased(share);
        if (!float.IsFinite(eased)) return;
        T value = Way is not null ? Way(StartValue, eased) : eased == 1f ? EndValue : Values.Blend(StartValue, EndValue, eased);
        if (LoopType == LoopType.Incremental)
            for (T step = Values.Subtract(Way is not null ? Way(StartValue, 1f) : EndValue, StartValue); pass > 0; pass--) value = Values.Add(value, step);
        Setter(value);
    }
}
