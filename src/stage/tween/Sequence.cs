namespace Tweening;

/// <summary>
/// Plays tweens, pauses and callbacks on one timeline. A tween that is added is owned and driven by the sequence.
/// </summary>
public sealed class Sequence : Tween
{
    private readonly List<(double At, Tween? Tween, TweenCallback? Call)> items = [];
    private double lastStart;
    private double now = -1;
    private int lastLoop;

    internal Sequence() => SetEase(Ease.Linear);

    /// <summary>Adds a tween at the end of the sequence.</summary>
    public Sequence Append(Tween tween) => Insert((float)LoopLength, tween);

    /// <summary>Adds a tween that starts together with the one appended or inserted last.</summary>
    public Sequence Join(Tween tween) => Insert((float)lastStart, tween);

    public Sequence Prepend(Tween tween)
    {
        PrependInterval((float)tween.Length);
        return Insert(0f, tween);
    }

    public Sequence Insert(float at, Tween tween)
    {
        if (HasBegun || tween.IsNested || tween.HasBegun || !tween.IsActive)
            throw new InvalidOperationException("Only a new tween can join, and only a sequence that has not begun.");
        tween.IsNested = true;
        lastStart = Seconds(at);
        Add(lastStart, tween, null);
        LoopLength = Math.Max(LoopLength, lastStart + tween.Length);
        return this;
    }

    public Sequence AppendInterval(float seconds)
    {
        LoopLength += Seconds(seconds);
        return this;
    }

    public Sequence PrependInterval(float seconds)
    {
        for (int i = 0; i < items.Count; i++)
            items[i] = items[i] with { At = items[i].At + Seconds(seconds) };
        lastStart += Seconds(seconds);
        LoopLength += Seconds(seconds);
        return this;
    }

    public Sequence AppendCallback(TweenCallback call) => InsertCallback((float)LoopLength, call);

    public Sequence PrependCallback(TweenCallback call) => InsertCallback(0f, call);

    public Sequence InsertCallback(float at, TweenCallback call)
    {
        Add(Seconds(at), null, call);
        LoopLength = Math.Max(LoopLength, Seconds(at));
        return this;
    }

    private void Add(double at, Tween? tween, TweenCallback? call)
    {
        int place = items.Count;
        while (place > 0 && items[place - 1].At > at)
            place--;
        items.Insert(place, (at, tween, call));
    }

    private protected override void Begin() { }

    private protected override void WhenAtStart() => now = -1;

    private protected override void WhenKilled()
    {
        foreach (var item in items)
            item.Tween?.Kill();
    }

    private protected override void Show(float share, int pass, bool callbacks)
    {
        while (lastLoop < pass && IsActive)
        {
            bool isBack = LoopType == LoopType.Yoyo && lastLoop % 2 == 1;
            Run(isBack ? 0 : LoopLength, callbacks);
            lastLoop++;
            if (LoopType != LoopType.Yoyo)
            {
                Run(0, false);
                now = -1;
            }
        }
        lastLoop = pass;
        if (LoopType == LoopType.Yoyo && pass % 2 == 1)
            share = 1f - share;
        Run(share >= 1f ? LoopLength : Eased(share) * LoopLength, callbacks);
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
