/*
 * Turns a subclass's start, end and current value into tweens. Both play methods pass their
 * direction to Play, which stops earlier tweens and picks the style. To tags each tween with this
 * object, which is how that stop finds them.
 */
using Tweening;

/// <summary>Implements the playback styles for any value type.</summary>
public abstract class Glider<T> : Glider
{
    /// <summary>Called when a non-looping animation completes.</summary>
    [NotAuthored]
    public Action? CompleteHandler { get; set; }

    protected abstract T Start { get; }
    protected abstract T End { get; }
    protected abstract T Value { get; set; }

    public override void PlayForward() => Play(Start, End);

    public override void PlayReverse() => Play(End, Start);

    private void Play(T from, T to)
    {
        Tweens.Kill(this); // an earlier play would write its values between those of this one
        switch (style)
        {
            case Style.Once:
                // Set at once, so the starting value already shows during the delay.
                Value = from;
                tween = To(to, duration, delay).OnComplete(() => CompleteHandler?.Invoke());
                break;
            case Style.Loop:
                Loop(from, to);
                break;
            case Style.PingPong:
                PingPong(from, to);
                break;
            case Style.PingPongOnce:
                // Both halves are queued together. With duration 2 and delay 1, the way back
                // starts at 2 seconds and ends at 3.
                To(to, duration / 2f, delay);
                tween = To(from, duration / 2f, delay + duration / 2f).OnComplete(() => CompleteHandler?.Invoke());
                break;
        }
    }

    private void Loop(T from, T to)
    {
        if (!Enabled)
            return;
        Value = from;
        tween = To(to, duration, delay).OnComplete(() => Loop(Start, to));
    }

    private void PingPong(T from, T to)
    {
        // Checked before each leg, so disabling lets the current leg finish but starts no other.
        if (Enabled)
            tween = To(to, duration, delay).OnComplete(() => PingPong(to, from));
    }

    private Tween To(T to, float seconds, float after) =>
        Tweens.To<T>(() => Value, value => Value = value, to, seconds).SetDelay(after).SetEase(ease).SetTarget(this);
}
