using System.Collections;

/// <summary>
/// Adjusts its height for a reference rectangle that differs from the design height, at the end of the first frame and
/// whenever the screen has changed.
/// </summary>
[Requires(typeof(RectNode))]
public class VQ_Stretch : ScriptComponent
{
    private const float DesignHeight = 1080f;

    public RectNode? reference;
    private Vector2 fittedScreen;
    private float? fittedHeight;

    protected override void EachFrame()
    {
        if (reference != null && fittedScreen != Screen.Resolution)
            StartRoutine(Fit());
    }

    private IEnumerator Fit()
    {
        yield return new WaitForEndOfFrame();
        if (reference == null)
            yield break;
        fittedScreen = Screen.Resolution;
        if (fittedHeight == reference.Rect.Height)
            yield break;
        RectNode rect = (RectNode)Node;
        float height = rect.SizeDelta.Y - (reference.Rect.Height - (fittedHeight ?? DesignHeight)) / 2f;
        fittedHeight = reference.Rect.Height;
        rect.SizeDelta = rect.SizeDelta with { Y = height };
        rect.AnchoredPosition = rect.AnchoredPosition with { Y = height / 2f };
    }
}
