using Stage;

namespace Tweening;

/// <summary>Runs all tweens of a host. An error in one is logged, ends that one, and never stops another.</summary>
public sealed class TweenEngine
{
    private readonly List<Tween> running = [];

    public float TimeScale { get; set; } = 1f;
    public Ease DefaultEase { get; set; } = Ease.OutQuad;
    public LoopType DefaultLoopType { get; set; }
    public bool DefaultAutoKill { get; set; } = true;
    public bool DefaultAutoPlay { get; set; } = true;
    public bool DefaultUnscaled { get; set; }

    internal void Reserve(int tweens) => running.EnsureCapacity(tweens);

    internal T Add<T>(T tween)
        where T : Tween
    {
        tween.MadeInFrame = StageHost.Current.Clock.FrameCount;
        running.Add(tween);
        return tween;
    }

    internal void Run(float delta, float unscaledDelta)
    {
        int count = running.Count;
        int frame = StageHost.Current.Clock.FrameCount;
        for (int i = 0; i < count; i++)
        {
            Tween tween = running[i];
            if (tween.IsNested || !tween.IsActive)
                continue;
            // A tween made in this frame stands at its start now.
            double seconds =
                tween.MadeInFrame == frame ? 0.0 : (double)(tween.IsUnscaled ? unscaledDelta : delta) * TimeScale;
            Guard(tween, seconds);
        }
        running.RemoveAll(t => !t.IsActive || t.IsNested);
    }

    private static void Guard(Tween tween, double seconds)
    {
        try
        {
            if (tween.Target is StageObject target && target == null)
                tween.Kill();
            else
                tween.Advance(seconds);
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
            tween.Kill();
        }
    }

    /// <summary>Those whose id or target this is; none: all.</summary>
    internal List<Tween> Find(object? idOrTarget) =>
        running.FindAll(t =>
            t is { IsActive: true, IsNested: false }
            && (idOrTarget is null || IsSame(t.Id, idOrTarget) || IsSame(t.Target, idOrTarget))
        );

    // Destroyed stage objects equal each other, so those are told apart by reference.
    private static bool IsSame(object? a, object b) =>
        ReferenceEquals(a, b) || (a is not (null or StageObject) && b.Equals(a));
}
