using Stage.UIEvents;

namespace VQ.UI;

/// <summary>Scales a control on press and release, with a separate curve for each. It sets the z scale to 0.</summary>
public class VQ_ButtonScalePro : ScriptComponent, IPointerDownHandler, IPointerUpHandler
{
    [Authored]
    private Vector2 sizeNormal = Vector2.One;

    [Authored]
    private Vector2 sizeDown = Vector2.One;

    [Authored]
    private AnimationCurve animDown = AnimationCurve.Linear(0f, 0f, 1f, 1f);

    [Authored]
    private AnimationCurve animUp = AnimationCurve.Linear(0f, 0f, 1f, 1f);

    [Authored]
    private float durationDown = 0f;

    [Authored]
    private float durationUp = 0f;
    private bool pressing;

    /// <summary>The game time at which the current animation ends, or 0 if none is running.</summary>
    private float timeTemp;

    protected override void WhenCreated() => Show(sizeNormal);

    public virtual void OnPointerDown(PointerEventData eventData) =>
        (pressing, timeTemp) = (true, Time.Now + durationDown);

    public virtual void OnPointerUp(PointerEventData eventData)
    {
        if (pressing)
            (pressing, timeTemp) = (false, Time.Now + durationUp);
    }

    /// <summary>A control that is hidden while it is pressed does not grow back in view.</summary>
    protected override void WhenDisabled()
    {
        if (!pressing && timeTemp == 0f)
            return;
        (pressing, timeTemp) = (false, 0f);
        Show(sizeNormal);
    }

    protected override void EachFrame()
    {
        if (timeTemp == 0f)
            return;
        var (from, to, curve, duration) = pressing
            ? (sizeNormal, sizeDown, animDown, durationDown)
            : (sizeDown, sizeNormal, animUp, durationUp);
        bool isOver = Time.Now > timeTemp || duration <= 0f;
        float share = isOver ? 1f : MathF.Max(0f, duration - timeTemp + Time.Now) / duration;
        if (isOver)
            timeTemp = 0f;
        Show(from + (to - from) * curve.Evaluate(share));
    }

    private void Show(Vector2 size) => Node.LocalScale = new(size.X, size.Y, 0f);
}
