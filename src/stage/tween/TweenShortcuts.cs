using Stage;

namespace Tweening;

/// <summary>
/// Tweens of objects' own properties. The object is the tween's target: with it the tween ends, and by it it is found.
/// </summary>
public static partial class TweenShortcuts
{
    // Control of all tweens of an object.
    public static int PlayTweens(this StageObject target) => Tweens.Play(target);

    public static int PlayTweensForward(this StageObject target) => Tweens.PlayForward(target);

    public static int PlayTweensBackwards(this StageObject target) => Tweens.PlayBackwards(target);

    public static int PauseTweens(this StageObject target) => Tweens.Pause(target);

    public static int TogglePauseTweens(this StageObject target) => Tweens.TogglePause(target);

    public static int FlipTweens(this StageObject target) => Tweens.Flip(target);

    public static int RestartTweens(this StageObject target, bool includeDelay = true) =>
        Tweens.Restart(target, includeDelay);

    public static int RewindTweens(this StageObject target, bool includeDelay = true) =>
        Tweens.Rewind(target, includeDelay);

    public static int GotoInTweens(this StageObject target, float seconds, bool andPlay = false) =>
        Tweens.Goto(target, seconds, andPlay);

    public static int CompleteTweens(this StageObject target) => Tweens.Complete(target);

    public static int KillTweens(this StageObject target, bool complete = false) => Tweens.Kill(target, complete);

    private static TweenerCore<T> On<T>(
        StageObject target,
        TweenGetter<T> getter,
        TweenSetter<T> setter,
        T end,
        float duration
    )
    {
        TweenerCore<T> tween = Tweens.To(getter, setter, end, duration);
        tween.Target = target;
        return tween;
    }

    /// <summary>
    /// Adds to a value step by step, so that several such tweens and other changes join into one movement.
    /// </summary>
    private static TweenerCore<T> Blend<T>(StageObject target, T zero, T by, float duration, Action<T, T> addStep)
    {
        T sum = zero;
        return On(
            target,
            () => sum,
            next =>
            {
                addStep(next, sum);
                sum = next;
            },
            by,
            duration
        );
    }
}
