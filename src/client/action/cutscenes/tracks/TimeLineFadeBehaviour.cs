namespace TimeLine;

public class TimeLineFadeBehaviour : TimeLineBehaviour
{
    /// <summary>If the template provides one, it is switched off when the cut-scene stops.</summary>
    public TimeLineFade? _TimeLineFade;

    private TimeLineFadeAsset TLFadeAsset => (TimeLineFadeAsset)Clip;

    private protected override void Begin() =>
        Scripts.StartAlphaFade(
            TLFadeAsset.FadeColor,
            TLFadeAsset.StartAlpha,
            TLFadeAsset.EndAlpha,
            (float)Clip.Duration
        );

    protected override void WhenPaused() => Rearm();

    protected override void WhenGraphStopped()
    {
        if (_TimeLineFade != null)
            _TimeLineFade.StopFade();
    }
}
