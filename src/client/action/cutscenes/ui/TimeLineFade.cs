/*
 * Gives the image its size when created; StartFade then switches the object on and tweens the
 * alpha, and StopFade switches it off.
 */
using Stage.UI;
using Tweening;

namespace TimeLine;

/// <summary>An image larger than any screen, whose alpha fades.</summary>
public class TimeLineFade : ScriptComponent
{
    public Image? FadeImage;

    public void StartFade(Color color, float start, float end, float duration)
    {
        if (this == null || FadeImage == null)
            return;
        Owner.SetActive(true);
        // The start alpha replaces the colour's own, so the tween runs from start to end.
        FadeImage.Color = color.WithAlpha(start);
        FadeImage.TweenFade(end, duration);
    }

    public void StopFade() => Owner.SetActive(false);

    protected override void WhenCreated()
    {
        if (FadeImage != null)
            ((RectNode)FadeImage.Node).SizeDelta = new(4000, 2000);
    }
}
