namespace Tweening;

/// <summary>
/// Plays tweens, pauses and callbacks on one timeline. A tween that is added is owned and driven by the sequence.
/// </summary>
public sealed class Sequence : Tween
{
    /// <summary>
    /// The calls that built the sequence. They are repeated once a speed-based tween knows its duration, because what
    /// was appended after it starts when it ends.
    /// </summary>
    private readonly List<Action> steps = [];
    private readonly List<(double At, Tween? Tween, TweenCallback? Call)> items = [];
    private double lastStart;
    private bool isLaidOut;
    private double now = -1;
    private int lastLoop;

    /// <summary>The loops before this one of an incremental sequence around it.</summary>
    private int outerLoop;

    internal Sequence() => SetEase(Ease.Linear);

    internal IEnumerable<Tween> Parts => items.Select(item => item.Tween).OfType<Tween>();

    /// <summary>Adds a tween at the end of the sequence.</summary>
    public Sequence Append(Tween tween) => Own(tween, () => Place(LoopLength, tween));

    /// <summary>Adds a tween that starts together with the one appended or inserted last.</summary>
    public Sequence Join(Tween tween) => Own(tween, () => Place(lastStart, tween));

    public Sequence Prepend(Tween tween) =>
        Own(
            tween,
            () =>
            {
                Shift(tween.Length);
                Place(0, tween);
            }
        );

    public Sequence Insert(float at, Tween tween) => Own(tween, () => Place(Seconds(at), tween));

    public Sequence AppendInterval(float seconds) => Build(() => LoopLength += Seconds(seconds));

    public Sequence PrependInterval(float seconds) => Build(() => Shift(Seconds(seconds)));

    public Sequence AppendCallback(TweenCallback call) => Build(() => Place(LoopLength, call));

    public Sequence PrependCallback(TweenCallback call) => InsertCallback(0f, call);

    public Sequence InsertCallback(float at, TweenCallback call) => Build(() => Place(Seconds(at), call));

    private Sequence Own(Tween tween, Action step)
    {
        if (HasBegun || tween.IsNested || tween.HasBegun || !tween.IsActive)
            throw new InvalidOperationException("Only a new tween can join, and only a sequence that has not begun.");
        tween.Owner = this;
        return Build(step);
    }

    private Sequence Build(Action step)
    {
        steps.Add(step);
        step();
        return this;
    }

    private void Place(double at, Tween tween)
    {
        lastStart = at;
        Add(at, tween, null);
        LoopLength = Math.Max(LoopLength, at + tween.Length);
    }

    private void Place(double at, TweenCallback call)
    {
        Add(at, null, call);
        LoopLength = Math.Max(LoopLength, at);
    }

    private void Shift(double seconds)
    {
        for (int i = 0; i < items.Count; i++)
            items[i] = items[i] with { At = items[i].At + seconds };
        lastStart += seconds;
        LoopLength += seconds;
    }

    private void Add(double at, Tween? tween, TweenCallback? call)
    {
        int place = items.Count;
        while (place > 0 && items[place - 1].At > at)
            place--;
        items.Insert(place, (at, tween, call));
    }

    private void LayOut()
    {
        items.Clear();
        LoopLength = lastStart = 0;
        foreach (Action step in steps)
            step();
    }

    /// <summary>When the playhead reaches the first tween whose duration is not known before.</summary>
    private double? NextUnknown => items.Min(item => item.At + item.Tween?.LengthKnownAt);

    internal override double? LengthKnownAt => Delay + NextUnknown;

    private protected override void Prepare(double to, bool callbacks)
    {
        if (isLaidOut)
            return;
        LayOut();
        while (NextUnknown is { } at && IsActive && Playhead(to / LoopLength) >= at - Tolerance)
        {
            Run(Math.Max(now, at), callbacks);
            LayOut();
            if (NextUnknown == at)
                return;
        }
        isLaidOut = NextUnknown is null;
    }

    private double Playhead(double share) => share < 1 ? Eased((float)share) * LoopLength : LoopLength;

    private protected override void Begin() { }

    private protected override void WhenAtStart() => now = -1;

    private protected override void WhenKilled()
    {
        foreach (Tween part in Parts)
            part.Kill();
    }

    private protected override void Show(float share, int pass, bool callbacks)
    {
        while (lastLoop < pass && IsActive)
        {
            bool isBack = LoopType == LoopType.Yoyo && lastLoop % 2 == 1;
            Run(isBack ? 0 : LoopLength, callbacks);
            lastLoop++;
            if (LoopType == LoopType.Yoyo)
                continue;
            if (LoopType == LoopType.Restart)
                Run(0, false);
            else
                ContinueParts(lastLoop);
            now = -1;
        }
        if (lastLoop > pass && LoopType == LoopType.Incremental)
        {
            ContinueParts(pass);
            Run(LoopLength, false);
        }
        lastLoop = pass;
        if (LoopType == LoopType.Yoyo && pass % 2 == 1)
            share = 1f - share;
        double to = Playhead(share);
        // Rounding must not turn the playhead back, or it would reach a callback twice.
        bool isRounding = to > 0 && to < now && now - to < 1e-6 * (1 + LoopLength);
        Run(isRounding ? now : to, callbacks);
    }

    internal override void ContinueIn(int loop)
    {
        base.ContinueIn(loop);
        (now, lastLoop, outerLoop) = (-1, 0, loop);
        ContinueParts(0);
    }

    private void ContinueParts(int loop)
    {
        if (LoopType == LoopType.Incremental)
            loop += outerLoop * Math.Max(1, Loops);
        else
            loop = outerLoop;
        foreach (Tween part in Parts)
            part.ContinueIn(loop);
    }

    /// <summary>Moves every nested tween to a time, in the order in which the playhead reaches them.</summary>
    private void Run(double to, bool callbacks)
    {
        double from = now;
        now = to;
        bool isBack = to < from;
        for (int i = 0; i < items.Count && IsActive; i++)
        {
            var (at, tween, call) = items[isBack ? items.Count - 1 - i : i];
            if (tween is not null)
            {
                if (isBack ? from > at : to >= at - 1e-6)
                    tween.MoveNested(Math.Max(0, to - at), callbacks);
            }
            else if (callbacks && (isBack ? at < from && at >= to : at > from && at <= to))
                Call(call);
        }
    }
}
