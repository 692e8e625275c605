using Stage;

namespace Tweening;

/// <summary>
/// Extension methods that tween an object's properties. The object becomes the tween's target, so the tween can be
/// found by it and is killed when it is destroyed.
/// </summary>
public static partial class TweenShortcuts
{
    // These control all tweens that target an object.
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

    /// <summary>Adds each frame's increment to a value, so that several such tweens and other changes add up.</summary>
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
