using PostProcessingX;

public static class PostProcessingUtil
{
    /// <summary>
    /// Shows the lens-distortion blur on the main camera for some seconds of real time. A second call within that time
    /// does not put off the end.
    /// </summary>
    public static void ShowBlur(float range, float time)
    {
        Camera? camera = Camera.Main;
        PostProcessingXController.Instance.Enable(camera, EImageEffectType.LensDistortionBlurX, range);
        VQ_Scheduler.Timeout(() => HideBlur(camera), (int)(time * 1000f));
    }

    /// <summary>
    /// By now another camera may be the main one, and the controller forgets its cameras when a scene is loaded.
    /// </summary>
    private static void HideBlur(Camera? camera)
    {
        PostProcessingXBeh? effects = camera == null ? null : camera.GetComponent<PostProcessingXBeh>();
        if (effects != null)
            effects.Find(EImageEffectType.LensDistortionBlurX)!.Disable();
    }
}
