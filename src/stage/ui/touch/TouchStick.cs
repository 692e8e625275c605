using Stage;
using Stage.Events;
using Stage.UI;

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

    private const float TintSeconds = 0.1f;

    /// <summary>Where the ring of a floating stick was before a finger took it away.</summary>
    private Vector2? ringHome;
    private bool thumbIsAway;
    private bool isTinted;

    /// <summary>Where the finger left the thumb, as a share of the radius.</summary>
    private Vector2 leftAt;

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

    /// <summary>When the finger lifts, the thumb stays where it is and the stick keeps its value, like a throttle.</summary>
    public bool KeepsPlace { get; set; }

    /// <summary>Multiplies the colours of the stick, its ring and its thumb while a finger is on it.</summary>
    public Color TouchTint { get; set; } = Color.White;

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

    private protected override bool IsWay => false;
    private protected override bool StaysPut => KeepsPlace;

    protected internal override void EachFrame()
    {
        base.EachFrame();
        bool wantsTint = IsTouched && TouchTint != Color.White;
        if (isTinted == wantsTint)
            return;
        isTinted = wantsTint;
        foreach (SceneNode? part in (SceneNode?[])[Node, Ring, Thumb])
            if (part != null && part.GetComponent<Graphic>() is var graphic && graphic != null)
                graphic.CrossFadeColor(isTinted ? TouchTint : Color.White, TintSeconds, true, true);
    }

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
        if (place is not null)
            leftAt = deflection;
        else if (KeepsPlace && deflection == Vector2.Zero)
            deflection = leftAt;
        float share = MathF.Min(deflection.Length, 1f);
        if (place is null && share <= DeadZone)
            return null;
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
        (ringHome, thumbIsAway, leftAt) = (null, false, Vector2.Zero);
    }

    private Vector2 Keys() =>
        FollowsKeys && !StageHost.Current.Input.WantsText
            ? new(Input.GetAxisRaw("Horizontal"), Input.GetAxisRaw("Vertical"))
            : Vector2.Zero;

    private void CentreOn(RectNode part, Vector2 place) =>
        part.Position += Node.TransformPoint(place) - part.TransformPoint(part.Rect.Center);
}
