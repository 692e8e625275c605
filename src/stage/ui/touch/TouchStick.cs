using Stage;
using Stage.Events;

namespace Touching;

/// <summary>
/// An on-screen stick. Its value is the finger's offset from the centre divided by the radius, clamped to length 1. It
/// counts as moving for as long as it is held.
/// </summary>
public sealed class TouchStick : TouchControl
{
    public class MoveEvent : StageEvent<Vector2>;

    public class MoveStartEvent : StageEvent;

    public class MoveEndEvent : StageEvent;

    /// <summary>Where the ring of a floating stick was before a finger took it away.</summary>
    private Vector2? ringHome;
    private bool thumbIsAway;

    /// <summary>The knob, which follows the finger as far as the radius.</summary>
    public RectNode? Thumb { get; set; }

    /// <summary>The part that the thumb moves in; without one, the stick's own rectangle.</summary>
    public RectNode? Ring { get; set; }

    /// <summary>
    /// The ring jumps under a finger that lands anywhere in the stick's rectangle, and back when it lifts.
    /// </summary>
    public bool Floating { get; set; }

    /// <summary>
    /// The offset at which the value reaches 1, in the stick's units. 0 means half the ring's shorter side.
    /// </summary>
    public float Radius { get; set; }

    /// <summary>The fraction of the radius around the centre within which the value is zero.</summary>
    public float DeadZone { get; set; }

    /// <summary>Maps the fraction of the radius to the length of the value. Null means a linear response.</summary>
    public AnimationCurve? Curve { get; set; }

    /// <summary>The arrow keys and W, A, S, D move the stick too, unless a text is being typed.</summary>
    public bool FollowsKeys { get; set; }

    public float GetRadius()
    {
        if (Radius > 0f)
            return Radius;
        Vector2 size = (Ring != null ? Ring : Rectangle).Rect.Size;
        return MathF.Max(MathF.Min(size.X, size.Y) / 2f, 1f);
    }

    /// <summary>Makes small deflections finer: the length of the value is the share of the radius, squared.</summary>
    public void SetEasedCurve() => Curve = new(new Keyframe(0f, 0f), new Keyframe(1f, 1f, 2f, 2f));

    public void SetLinearCurve() => Curve = null;

    private Vector2 Centre =>
        Ring != null ? Node.InverseTransformPoint(Ring.TransformPoint(Ring.Rect.Center)) : Rectangle.Rect.Center;

    private protected override void WhenTouched(Vector2 place)
    {
        if (!Floating || Ring == null)
            return;
        ringHome ??= Ring.AnchoredPosition;
        CentreOn(Ring, place);
    }

    private protected override Vector2? Measure(Vector2? place)
    {
        Vector2 deflection = place is { } finger ? (finger - Centre) / GetRadius() : Keys();
        if (place is null && deflection == Vector2.Zero)
            return null;
        float share = MathF.Min(deflection.Length, 1f);
        Vector2 direction = deflection.Normalized;
        if (Thumb != null)
            CentreOn(Thumb, Centre + direction * share * GetRadius());
        thumbIsAway = true;
        share = Maths.InverseLerp(DeadZone, 1f, share);
        return direction * (Curve is { Length: > 0 } ? Maths.Clamp01(Curve.Evaluate(share)) : share);
    }

    private protected override void WhenAtRest()
    {
        if (ringHome is { } home && Ring != null)
            Ring.AnchoredPosition = home;
        if (thumbIsAway && Thumb != null)
            CentreOn(Thumb, Centre);
        (ringHome, thumbIsAway) = (null, false);
    }

    private Vector2 Keys() =>
        FollowsKeys && !StageHost.Current.Input.WantsText
            ? new(Input.GetAxisRaw("Horizontal"), Input.GetAxisRaw("Vertical"))
            : Vector2.Zero;

    private void CentreOn(RectNode part, Vector2 place) =>
        part.Position += Node.TransformPoint(place) - part.TransformPoint(part.Rect.Center);
}
