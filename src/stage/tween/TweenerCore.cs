using System.Globalization;
using Stage;

namespace Tweening;

/// <summary>Tweens a value from what its getter returns when the tween starts to an end value.</summary>
public class TweenerCore<T> : Tweener
{
    private static readonly TweenValues<T> Values = TweenValues<T>.Known;

    private T start = default!;
    private bool hasStart;
    private int waypoint = -1;

    /// <summary>The loop of the incremental sequence around it, and by how much each moves the value on.</summary>
    private int outerLoop;
    private T? loopOffset;
    private bool hasLoopOffset;

    /// <summary>Replaces linear interpolation with a function of the start value and the eased progress.</summary>
    internal Func<T, float, T>? Interpolate;

    /// <summary>
    /// Creates the path that <see cref="Interpolate"/> follows, from the start value and whether the tween is relative.
    /// </summary>
    internal Func<T, bool, TweenPath>? MakePath;

    /// <summary>Called when the tween is killed while its target exists.</summary>
    internal Action? Undo;

    internal TweenerCore(TweenGetter<T> getter, TweenSetter<T> setter, T end, float duration)
    {
        Getter = getter;
        Setter = setter;
        EndValue = end;
        LoopLength = Seconds(duration);
    }

    public TweenGetter<T> Getter { get; set; }
    public TweenSetter<T> Setter { get; set; }

    /// <summary>Read from the getter when the tween begins, unless it was set.</summary>
    public T StartValue
    {
        get => start;
        set => (start, hasStart) = (value, true);
    }
    public T EndValue { get; set; }

    /// <summary>The difference between the end and start values. Setting it changes the end value.</summary>
    public T ChangeValue
    {
        get => Values.Subtract(EndValue, start);
        set => EndValue = Values.Add(start, value);
    }

    /// <summary>Rounds numbers and vector components to integers.</summary>
    public bool Snapping { get; set; }

    /// <summary>The components of a vector that the tween does not change.</summary>
    public AxisConstraint KeptAxes { get; set; }

    public TweenerCore<T> SetOptions(bool snapping) => SetOptions(KeptAxes, snapping);

    public TweenerCore<T> SetOptions(AxisConstraint keep, bool snapping = false)
    {
        (KeptAxes, Snapping) = (keep, snapping);
        return this;
    }

    public override TweenerCore<T> From()
    {
        T now = Getter();
        if (Interpolate is { } way)
            return From(Turn(way, now)!);
        T from = IsRelative ? Values.Add(now, EndValue) : EndValue;
        (EndValue, IsRelative) = (now, false);
        return From(from!);
    }

    /// <summary>Makes the tween go back on its way to a value. Returns where that way ends, from which it starts now.</summary>
    private T Turn(Func<T, float, T> way, T back)
    {
        if (MakePath is null)
        {
            Interpolate = (_, share) => way(back, 1f - share);
            return way(back, 1f);
        }
        TweenPath path = MakePath(back, IsRelative);
        path.IsReversed = true;
        MakePath = (_, _) => path;
        Path = path;
        return way(back, 0f);
    }

    public override TweenerCore<T> From(object start)
    {
        Setter(StartValue = Typed(start));
        return this;
    }

    public override TweenerCore<T> ChangeEndValue(object end, float duration = -1f, bool fromNow = false)
    {
        if (fromNow)
            StartValue = Getter();
        (EndValue, IsRelative) = (Typed(end), false);
        return RestartTime(duration);
    }

    public override TweenerCore<T> ChangeStartValue(object start, float duration = -1f)
    {
        StartValue = Typed(start);
        return RestartTime(duration);
    }

    public override TweenerCore<T> ChangeValues(object start, object end, float duration = -1f)
    {
        StartValue = Typed(start);
        return ChangeEndValue(end, duration);
    }

    private TweenerCore<T> RestartTime(float duration)
    {
        if (duration >= 0f)
            LoopLength = duration;
        if (HasBegun)
            Restart(false);
        return this;
    }

    /// <summary>Converts a boxed value. Scripts pass every number as a double.</summary>
    private static T Typed(object value) =>
        value switch
        {
            T same => same,
            IConvertible number when typeof(T).IsPrimitive => (T)number.ToType(typeof(T), CultureInfo.InvariantCulture),
            _ => throw new ArgumentException($"A tween of {typeof(T).Name} cannot take {value ?? "nothing"}."),
        };

    private protected override void Begin()
    {
        if (!hasStart)
            StartValue = Getter();
        Path = MakePath?.Invoke(start, IsRelative);
        if (Interpolate is not null)
            EndValue = Interpolate(start, 1f);
        else if (IsRelative)
            EndValue = Values.Add(start, EndValue);
        if (IsSpeedBased)
            LoopLength = Seconds((Path?.Length ?? Values.Size(ChangeValue)) / (float)LoopLength);
    }

    private protected override void WhenKilled()
    {
        if (HasBegun && !IsComplete && Undo is not null && !(Target is StageObject target && target == null))
            DebugLog.Guard(Undo);
    }

    internal override void ContinueIn(int loop)
    {
        base.ContinueIn(loop);
        outerLoop = loop;
        waypoint = -1;
    }

    private protected override void Show(float share, int pass, bool callbacks)
    {
        if (LoopType == LoopType.Yoyo && pass % 2 == 1)
            share = 1f - share;
        float eased = Eased(share);
        if (!float.IsFinite(eased))
            return;
        T value =
            Interpolate is not null ? Interpolate(start, eased)
            : eased == 1f ? EndValue
            : Values.Blend(start, EndValue, eased);
        if (LoopType == LoopType.Incremental)
            for (T step = ChangeValue; pass > 0; pass--)
                value = Values.Add(value, step);
        if (outerLoop > 0 && !hasLoopOffset)
            (loopOffset, hasLoopOffset) = (Values.Subtract(Getter(), start), true);
        for (int i = 0; i < outerLoop; i++)
            value = Values.Add(value, loopOffset!);
        Setter(Snapping || KeptAxes != AxisConstraint.None ? WithOptions(value) : value);
        if (Path is not null)
            PassWaypoints(Path.PointsBefore(eased) - 1, callbacks);
    }

    private void PassWaypoints(int last, bool callbacks)
    {
        while (waypoint < last && IsActive)
        {
            int reached = ++waypoint;
            if (callbacks && WaypointReached is { } listeners)
                Call(() => listeners(reached));
        }
        waypoint = last;
    }

    private T WithOptions(T value)
    {
        object? shaped = (value, Getter()) switch
        {
            (float v, _) => Part(v, v, AxisConstraint.X),
            (Vector2 v, Vector2 now) => new Vector2(
                Part(v.X, now.X, AxisConstraint.X),
                Part(v.Y, now.Y, AxisConstraint.Y)
            ),
            (Vector3 v, Vector3 now) => Parts(v, now),
            (Vector4 v, Vector4 now) => new Vector4(
                Part(v.X, now.X, AxisConstraint.X),
                Part(v.Y, now.Y, AxisConstraint.Y),
                Part(v.Z, now.Z, AxisConstraint.Z),
                Part(v.W, now.W, AxisConstraint.W)
            ),
            _ => value,
        };
        return (T)shaped!;

        Vector3 Parts(Vector3 v, Vector3 now) =>
            new(
                Part(v.X, now.X, AxisConstraint.X),
                Part(v.Y, now.Y, AxisConstraint.Y),
                Part(v.Z, now.Z, AxisConstraint.Z)
            );
        float Part(float next, float now, AxisConstraint axis) =>
            KeptAxes.HasFlag(axis) ? now
            : Snapping ? MathF.Round(next)
            : next;
    }
}
