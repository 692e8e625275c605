using System.Collections;

/// <summary>
/// Adjusts its height for a reference rectangle that differs from the design height, once, at the end of the first
/// frame.
/// </summary>
[Requires(typeof(RectNode))]
public class VQ_Stretch : ScriptComponent
{
    private const float DesignHeight = 1080f;

    public RectNode? reference;

    protected override void WhenStarted() => StartRoutine(Fit());

    private IEnumerator Fit()
    {
        yield return new WaitForEndOfFrame();
        if (reference == null)
            yield break;
        RectNode rect = (RectNode)Node;
        float height = rect.SizeDelta.Y - (reference.Rect.Height - DesignHeight) / 2f;
        rect.SizeDelta = rect.SizeDelta with { Y = height };
        rect.AnchoredPosition = rect.AnchoredPosition with { Y = height / 2f };
    }
}
