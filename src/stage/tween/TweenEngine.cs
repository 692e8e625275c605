using System.Runtime.CompilerServices;
using Stage;

namespace Tweening;

/// <summary>Runs all tweens of a host. An exception in one is logged and kills only that tween.</summary>
public sealed class TweenEngine
{
    private readonly List<Tween> running = [];

    /// <summary>How many phases run inside each other, because callbacks may step tweens by hand.</summary>
    private int depth;

    /// <summary>The sum of the angles by which punches and shakes turn each node at the moment.</summary>
    internal ConditionalWeakTable<SceneNode, StrongBox<Vector3>> TurnOffsets { get; } = [];

    public float TimeScale { get; set; } = 1f;
    public Ease DefaultEase { get; set; } = Ease.OutQuad;
    public LoopType DefaultLoopType { get; set; }
    public bool DefaultAutoKill { get; set; } = true;
    public bool DefaultAutoPlay { get; set; } = true;
    public bool DefaultUnscaled { get; set; }
    public UpdateType DefaultUpdateType { get; set; }
    public float DefaultOvershoot { get; set; } = Easing.UsualOvershoot;
    public float DefaultPeriod { get; set; }

    internal void Reserve(int tweens) => running.EnsureCapacity(tweens);

    internal T Add<T>(T tween)
        where T : Tween
    {
        tween.CreatedInFrame = StageHost.Current.Clock.FrameCount;
        running.Add(tween);
        return tween;
    }

    internal void Run(UpdateType phase, float delta, float unscaledDelta)
    {
        depth++;
        int count = running.Count;
        int frame = StageHost.Current.Clock.FrameCount;
        for (int i = 0; i < count; i++)
        {
            Tween tween = running[i];
            if (tween.IsNested || !tween.IsActive || tween.UpdateType != phase)
                continue;
            // A tween created in this frame starts at time 0, without this frame's time step. Other steps all count.
            bool isNew = tween.CreatedInFrame == frame && phase is (UpdateType.Normal or UpdateType.Late);
            double seconds = isNew ? 0.0 : (double)(tween.IsUnscaled ? unscaledDelta : delta) * TimeScale;
            Guard(tween, seconds);
        }
        if (--depth == 0)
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

    /// <summary>Returns the tweens with this ID or target, or all tweens for null.</summary>
    /// <param name="includeParts">Also looks into sequences.</param>
    internal List<Tween> Find(object? idOrTarget, bool includeParts = false)
    {
        List<Tween> found = [];
        Search(running.Where(tween => !tween.IsNested));
        return found;

        void Search(IEnumerable<Tween> tweens)
        {
            foreach (Tween tween in tweens)
                if (!tween.IsActive)
                    continue;
                else if (idOrTarget is null || IsSame(tween.Id, idOrTarget) || IsSame(tween.Target, idOrTarget))
                    found.Add(tween);
                else if (includeParts && tween is Sequence sequence)
                    Search(sequence.Parts);
        }
    }

    /// <summary>
    /// Like <see cref="Find"/>, but a tween inside a sequence counts as the whole sequence, because only that can be
    /// played, paused or moved.
    /// </summary>
    internal List<Tween> FindPlayable(object? idOrTarget) =>
        [.. Find(idOrTarget, includeParts: true).Select(tween => tween.Outermost).Distinct()];

    // Compares stage objects by reference, because destroyed ones would equal each other.
    private static bool IsSame(object? a, object b) =>
        ReferenceEquals(a, b) || (a is not (null or StageObject) && b.Equals(a));
}
