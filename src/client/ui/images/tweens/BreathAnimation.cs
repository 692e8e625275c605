/// <summary>Pulses a panel's opacity along a curve.</summary>
[Requires(typeof(CanvasGroup))]
public class BreathAnimation : ScriptComponent
{
    public AnimationCurve curve = new();
    private CanvasGroup? canvasGroup;
    private float duration;
    private float timer;

    protected override void WhenCreated()
    {
        canvasGroup = GetComponent<CanvasGroup>();
        canvasGroup!.Alpha = 0f;
        // The last key's time sets the length of a pulse, so the curve needs at least one key.
        duration = curve[curve.Length - 1].Time;
    }

    protected override void EachFrame()
    {
        timer += Time.Delta;
        // Restarts at zero and drops the overshoot; differing end values show as a jump.
        if (timer >= duration)
            timer = 0f;
        canvasGroup!.Alpha = curve.Evaluate(timer);
    }
}
