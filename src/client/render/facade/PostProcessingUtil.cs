using PostProcessingX;

public static class PostProcessingUtil
{
    /// <summary>
    /// Shows the lens-distortion blur on the main camera for some seconds of real time. Of several calls, the newest
    /// decides when it ends.
    /// </summary>
    public static void ShowBlur(float range, float time)
    {
        Camera? camera = Camera.Main;
        if (!PostProcessingXController.Instance.Enable(camera, EImageEffectType.LensDistortionBlurX, range))
            return;
        // By the end another camera may be the main one.
        LensDistortionBlurX blur = camera!.GetComponent<PostProcessingXBeh>()!.m_LensDistortionBlurX;
        VQ_Scheduler.Remove(blur.Disable);
        VQ_Scheduler.Timeout(blur.Disable, (int)(time * 1000f));
    }
}
