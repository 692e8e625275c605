using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Measures the brightness of each camera's frame on the GPU. The last draw of the frame finds the exposure in the top
/// right texel of "_AutoExposureTex", which is plain white when there is no measurement.
/// </summary>
public sealed partial class AutoExposureRenderer() : ScreenEffectStep("Hidden/Effects/AutoExposure")
{
    private static readonly int AutoExposureTex = Shader.PropertyToId("_AutoExposureTex");

    private readonly List<RendererData> m_Renderers = [];

    private readonly record struct RendererData(Camera camera, Renderer renderer);

    public static TextureFormat TargetFormat => BlurPyramid.SelectFormat(TextureFormat.Rg16F, TextureFormat.Rgba16F);
    public static bool IsSupport => TargetFormat != TextureFormat.Rgba8;

    public override PostProcessSlot Slot => PostProcessSlot.AutoExposure;

    /// <summary>The step also runs, without drawing, until the renderers of idle cameras have been released.</summary>
    public override bool IsActive => m_Renderers.Count > 0 || Settings.IsActive();

    private static AutoExposure Settings => StageHost.Current.Graphics.Volumes.Get<AutoExposure>();

    public override void Prepare(CameraView view) => OnCameraSetup(view.Commands, view.Camera);

    public override bool Render(RenderParams param, CameraView view)
    {
        AutoExposure settings = Settings;
        SceneMaterial? material = settings.IsActive() && IsSupport ? Material : null;
        if (material == null)
        {
            ResetAutoExposureData(param.cmd);
            return false;
        }
        Renderer? renderer = GetRenderer(view.Camera);
        if (renderer is null)
            m_Renderers.Add(new(view.Camera, renderer = new()));
        using ProfilingScope scope = new(param.cmd, nameof(AutoExposure));
        SetAutoExposureData(param.cmd, renderer.Render(param, settings, material));
        return false;
    }

    /// <summary>Binds plain white, which leaves the frame's exposure as it is.</summary>
    public static void ResetAutoExposureData(CommandBuffer cmd) => SetAutoExposureData(cmd, null);

    /// <summary>Makes the camera's next measurement start from scratch, as is right after a cut.</summary>
    public void ForceRefresh(Camera camera) => GetRenderer(camera)?.RefreshBuffer();

    public void ForceRefreshAll()
    {
        foreach (RendererData entry in m_Renderers)
            entry.renderer.RefreshBuffer();
    }

    public void ClearAllRenderers()
    {
        foreach (RendererData entry in m_Renderers)
            entry.renderer.Release();
        m_Renderers.Clear();
    }

    private void OnCameraSetup(CommandBuffer cmd, Camera camera)
    {
        CheckAndClearRenderers();
        SetAutoExposureData(cmd, GetRenderer(camera)?.FreshResult);
    }

    private void CheckAndClearRenderers()
    {
        for (int i = m_Renderers.Count - 1; i >= 0; i--)
        {
            var (camera, renderer) = m_Renderers[i];
            if (camera != null && !renderer.UpdateTimeAndCheckRemoveRender())
                continue;
            renderer.Release();
            m_Renderers.RemoveAt(i);
        }
    }

    private Renderer? GetRenderer(Camera camera)
    {
        foreach (RendererData entry in m_Renderers)
            if (entry.camera == camera)
                return entry.renderer;
        return null;
    }

    private static void SetAutoExposureData(CommandBuffer cmd, Texture? atlas) =>
        cmd.SetGlobalTexture(AutoExposureTex, atlas != null ? atlas : Texture2D.White);
}
