using Stage.Graphics;
using VQ.Manager;

namespace Distortion;

/// <summary>
/// Draws the registered particle renderers into a small mask before the main camera draws its scene. Their own shaders
/// read the mask to bend what is behind them.
/// </summary>
public sealed partial class DistortionManager
{
    public const string ShaderName = "Effect/DistortionReplace";

    /// <summary>More renderers than this at once suggest that some are never removed.</summary>
    private const int LeakLimit = 20;

    [PerHost]
    private static DistortionManager? _instance;

    private readonly CommandBuffer _buffer = CommandBuffer.Create("Distortion");
    private readonly List<Renderer> _listDistortion = [];
    private readonly SceneMaterial? _mat;
    private RenderTexture? _maskTex;

    /// <summary>The camera that holds the buffer: the main camera of the last frame.</summary>
    private Camera? attachedTo;

    private DistortionManager()
    {
        Shader? shader = VQ_ResourceManager.LoadAsset<Shader>(ShaderName);
        if (shader != null)
            _mat = new(shader);
    }

    public static DistortionManager Instance => _instance ??= new();

    public IReadOnlyList<Renderer> ListDistortion => _listDistortion;

    /// <summary>
    /// The mask, a quarter of the screen in each direction. It is null while no renderer is registered.
    /// </summary>
    public RenderTexture? MaskRT => _maskTex;
    public RenderTexture? DistortionMaskTexture => _maskTex;
    public bool EnableDistortion => _listDistortion.Count > 0;

    public static void DestroyOveride(StageObject? target) => StageObject.Destroy(target);

    /// <summary>A renderer that is added twice must be removed twice.</summary>
    public void AddDistortion(Renderer renderer)
    {
        if (_mat == null)
            return;
        if (!EnableDistortion)
            CreateMask();
        _listDistortion.Add(renderer);
        if (_listDistortion.Count > LeakLimit)
            DebugLog.Error("Distortion leak @@@tolbrin");
        RefreshBuffer();
    }

    public void RemoveDistortion(Renderer renderer)
    {
        if (!_listDistortion.Remove(renderer))
            return;
        if (!EnableDistortion)
            DestroyMask();
        RefreshBuffer();
    }

    public void RefreshBuffer()
    {
        _buffer.Clear();
        if (_mat == null || _maskTex == null)
            return;
        _buffer.SetRenderTarget(_maskTex);
        _buffer.ClearRenderTarget(true, true, Color.Black);
        foreach (Renderer renderer in _listDistortion)
            _buffer.DrawRenderer(renderer, _mat);
    }

    private void CreateMask()
    {
        _maskTex = new(Screen.Width / 4, Screen.Height / 4, depthBits: 0, linear: true) { Name = "Distortion Mask" };
        StageHost.Current.Graphics.FrameBegins += FollowMainCamera;
    }

    /// <summary>Since the last frame, the main camera may have been replaced or the window resized.</summary>
    private void FollowMainCamera(CommandBuffer frame)
    {
        _maskTex!.Resize(Screen.Width / 4, Screen.Height / 4);
        Camera? main = Camera.Main;
        if (ReferenceEquals(main, attachedTo))
            return;
        Detach();
        if (main != null)
            main.AddCommandBuffer(CameraStep.BeforeOpaque, _buffer);
        attachedTo = main;
    }

    private void Detach()
    {
        if (attachedTo != null)
            attachedTo.RemoveCommandBuffer(CameraStep.BeforeOpaque, _buffer);
        attachedTo = null;
    }

    private void DestroyMask()
    {
        DestroyOveride(_maskTex);
        _maskTex = null;
        StageHost.Current.Graphics.FrameBegins -= FollowMainCamera;
        Detach();
    }
}
