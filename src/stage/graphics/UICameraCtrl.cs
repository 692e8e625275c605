namespace Stage.Graphics;

/// <summary>Pairs each scene's camera with the camera of the user interface that draws over it, and knows whether the interface goes
/// through a buffer of its own size.</summary>
internal sealed class UICameraCtrl(GraphicsWorld world)
{
    private static readonly int Buffer = Shader.PropertyToId("_UI_Buffer");

    private readonly List<(Camera? Scene, Camera? Ui)> pairs = [];
    private bool isTaken;

    public bool NeedUIBuffer { get; private set; }

    public void UpdateDataByCameras(IEnumerable<Camera> cameras)
    {
        ReleaseLeftOver();
        pairs.Clear();
        PipelineSettings pipeline = world.Pipeline;
        NeedUIBuffer = pipeline.renderScaleUI is < 0.9f or > 1.1f || !pipeline.ScreenNeedsEncoding;
        foreach (Camera camera in cameras) CheckAndAddCamera(camera);
        DropOpen();
    }

    private void DropOpen() { if (pairs.Count > 0 && pairs[^1].Ui == null) pairs.RemoveAt(pairs.Count - 1); }

    private void CheckAndAddCamera(Camera camera)
    {
        CameraData? data = camera.GetComponent<CameraData>();
        if (data == null) return;
        if (data.uiRenderType == UIRenderType.UI && pairs.Count > 0 && pairs[^1] is { Scene: var scene, Ui: var ui } && ui == null && scene != null && scene.TargetTexture == camera.TargetTexture)
        {
            pairs[^1] = (scene, camera);
            return;
        }
        DropOpen();
        if (data.uiRenderType == UIRenderType.UI) pairs.Add((null, camera));
        else if (data.uiRenderType == UIRenderType.Scene) pairs.Add((camera, null));
    }

    /// <summary>A scene's camera whose picture an interface will cover.</summary>
    public bool CheckIsCameraPairScene(CameraView view) => view.UIRenderType == UIRenderType.Scene && pairs.Exists(p => p.Scene == view.Camera);

    /// <summary>An interface's camera that finds the scene's picture in place.</summary>
    public bool CheckIsCameraPairUI(CameraView view) => view.UIRenderType == UIRenderType.UI && pairs.Exists(p => p.Ui == view.Camera && p.Scene != null);

    /// <summary>The buffer that the scene's picture goes to, made anew.</summary>
    public RenderTexture CreateBufferAfterScene(Camera camera) { ReleaseUIRenderBuffers(); return Create(camera); }

    /// <summary>The buffer that an interface draws into; it may hold the scene's picture already.</summary>
    public RenderTexture CheckAndCreateRTForUICamera(CameraView view)
    {
        if (!CheckIsCameraPairUI(view)) ReleaseUIRenderBuffers();
        return isTaken ? (RenderTexture)world.Globals.Values.Texture(Buffer)! : Create(view.Camera);
    }

    private RenderTexture Create(Camera camera)
    {
        float scale = world.Pipeline.renderScaleUI;
        world.Commands.GetTemporary(Buffer, (int)MathF.Ceiling(scale * camera.PixelWidth), (int)MathF.Ceiling(scale * camera.PixelHeight), 24);
        isTaken = true;
        return (RenderTexture)world.Globals.Values.Texture(Buffer)!;
    }

    /// <summary>Between frames no buffer should be held.</summary>
    public void ReleaseLeftOver()
    {
        if (isTaken) DebugLog.Error("Unexpected ReleaseUIRenderBuffers");
        ReleaseUIRenderBuffers();
    }

    public void ReleaseUIRenderBuffers()
    {
        if (isTaken) world.Commands.ReleaseTemporary(Buffer);
        isTaken = false;
    }
}
