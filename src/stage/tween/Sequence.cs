namespace Tweening;

/// <summary>
/// Tweens, pauses and calls on one time line. What is put in belongs to the sequence from then on and runs on its time.
/// </summary>
public sealed class Sequence : Tween
{
    private readonly List<(double At, Tween? Tween, TweenCallback? Call)> items = [];
    private double lastStart;
    private double now = -1;
    private int lastPass;

    internal Sequence() => SetEase(Ease.Linear);

    /// <summary>After all that is there.</summary>
    public Sequence Append(Tween tween) => Insert((float)PassLength, tween);

    /// <summary>Together with what was appended or inserted last.</summary>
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
        PassLength = Math.Max(PassLength, lastStart + tween.Length);
        return this;
    }

    public Sequence AppendInterval(float seconds)
    {
        PassLength += Seconds(seconds);
        return this;
    }

    public Sequence PrependInterval(float seconds)
    {
        for (int i = 0; i < items.Count; i++)
            items[i] = items[i] with { At = items[i].At + Seconds(seconds) };
        lastStart += Seconds(seconds);
        PassLength += Seconds(seconds);
        return this;
    }

    public Sequence AppendCallback(TweenCallback call) => InsertCallback((float)PassLength, call);

    public Sequence PrependCallback(TweenCallback call) => InsertCallback(0f, call);

    public Sequence InsertCallback(float at, TweenCallback call)
    {
        Add(Seconds(at), null, call);
        PassLength = Math.Max(PassLength, Seconds(at));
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
        while (lastPass < pass && IsActive)
        {
            bool isBack = LoopType == LoopType.Yoyo && lastPass % 2 == 1;
            Run(isBack ? 0 : PassLength, callbacks);
            lastPass++;
            if (LoopType != LoopType.Yoyo)
            {
                Run(0, false);
                now = -1;
            }
        }
        lastPass = pass;
        if (LoopType == LoopType.Yoyo && pass % 2 == 1)
            share = 1f - share;
        Run(share >= 1f ? PassLength : Eased(share) * PassLength, callbacks);
    }

    /// <summary>Leads every part to a time, in the order in which they meet it.</summary>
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
