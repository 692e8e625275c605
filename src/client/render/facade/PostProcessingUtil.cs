using PostProcessingX;

public static class PostProcessingUtil
{
    /// <summary>
    /// Shows the lens-distortion blur on the main camera for some seconds of real time. A second call within that time
    /// does not put off the end.
    /// </summary>
    public static void ShowBlur(float range, float time)
    {
        PostProcessingXController.Instance.Enable(Camera.Main, EImageEffectType.LensDistortionBlurX, range);
        VQ_Scheduler.Timeout(HideBlur, (int)(time * 1000f));
    }

    private static void HideBlur() =>
        PostProcessingXController.Instance.Disable(Camera.Main, EImageEffectType.LensDistortionBlurX);
}
