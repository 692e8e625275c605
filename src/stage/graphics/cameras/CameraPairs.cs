namespace Stage.Graphics;

/// <summary>
/// Pairs each scene camera with the UI camera that draws over it, and decides whether the UI is rendered through an
/// intermediate buffer with its own resolution.
/// </summary>
internal sealed class CameraPairs(GraphicsWorld world)
{
    private static readonly int Buffer = Shader.PropertyToId("_UI_Buffer");

    private readonly List<Pair> pairs = [];
    private RenderTexture? buffer;

    /// <param name="HandsOver">
    /// True if nothing else draws where the two do, so that the scene's image can go straight into the UI buffer.
    /// </param>
    private readonly record struct Pair(Camera? Scene, Camera? Ui, bool HandsOver);

    public bool NeedUIBuffer { get; private set; }

    /// <summary>
    /// The camera whose turn in the frame it is. One that code renders on request counts as unpaired, because its
    /// partner does not follow.
    /// </summary>
    public Camera? Due { get; set; }

    /// <param name="cameras">The cameras, sorted by depth.</param>
    public void UpdateDataByCameras(List<Camera> cameras)
    {
        ReleaseLeftOver();
        pairs.Clear();
        PipelineSettings pipeline = world.Pipeline;
        NeedUIBuffer = pipeline.renderScaleUI is < 0.9f or > 1.1f || !pipeline.ScreenNeedsEncoding;
        // Cameras that render into textures have their turn first, so they never come between a pair on the screen.
        AddCameras(cameras, intoTextures: true);
        AddCameras(cameras, intoTextures: false);
    }

    private void AddCameras(List<Camera> cameras, bool intoTextures)
    {
        foreach (Camera camera in cameras)
            if ((camera.TargetTexture != null) == intoTextures)
                CheckAndAddCamera(camera);
        DropOpen();
    }

    private bool IsOpen => pairs.Count > 0 && pairs[^1].Ui == null;

    private void DropOpen()
    {
        if (IsOpen)
            pairs.RemoveAt(pairs.Count - 1);
    }

    private void CheckAndAddCamera(Camera camera)
    {
        CameraData? data = camera.GetComponent<CameraData>();
        bool sharesTarget = IsOpen && pairs[^1].Scene!.TargetTexture == camera.TargetTexture;
        if (data == null || camera.Kind != CameraKind.Game)
        {
            if (sharesTarget)
                pairs[^1] = pairs[^1] with { HandsOver = false };
            return;
        }
        if (data.uiRenderType == UIRenderType.UI && sharesTarget)
        {
            Pair open = pairs[^1];
            pairs[^1] = new(open.Scene, camera, open.HandsOver && open.Scene!.PixelRect == camera.PixelRect);
            return;
        }
        DropOpen();
        if (data.uiRenderType == UIRenderType.UI)
            pairs.Add(new(null, camera, false));
        else if (data.uiRenderType == UIRenderType.Scene)
            pairs.Add(new(camera, null, true));
    }

    /// <summary>True for a scene camera whose image goes into the buffer of its UI camera.</summary>
    public bool CheckIsCameraPairScene(CameraView view) =>
        view.UIRenderType == UIRenderType.Scene && Find(view.Camera) is { HandsOver: true };

    /// <summary>True for a UI camera that is paired with a scene camera, whose image is already in place.</summary>
    public bool CheckIsCameraPairUI(CameraView view) =>
        view.UIRenderType == UIRenderType.UI && Find(view.Camera)?.Scene != null;

    private Pair? Find(Camera camera)
    {
        if (camera == Due)
            foreach (Pair pair in pairs)
                if (pair.Scene == camera || pair.Ui == camera)
                    return pair;
        return null;
    }

    /// <summary>True for a paired UI camera whose scene was drawn on the target, and is not in the buffer yet.</summary>
    public bool CheckNeedsCopy(CameraView view) => buffer == null && CheckIsCameraPairUI(view);

    /// <summary>Allocates the UI buffer, into which the scene's image is copied.</summary>
    public RenderTexture CreateBufferAfterScene(Camera camera)
    {
        float scale = world.Pipeline.renderScaleUI;
        return buffer = world.Commands.Take(
            Buffer,
            (int)MathF.Ceiling(scale * camera.PixelWidth),
            (int)MathF.Ceiling(scale * camera.PixelHeight),
            24,
            TextureFormat.Rgba8
        );
    }

    /// <summary>Returns the buffer that a UI camera draws into; it may already hold the scene's image.</summary>
    public RenderTexture CheckAndCreateRTForUICamera(CameraView view) =>
        buffer != null && CheckIsCameraPairUI(view) ? buffer : CreateBufferAfterScene(view.Camera);

    /// <summary>
    /// Releases the UI buffer and logs an error if it is still held, which it should not be between frames.
    /// </summary>
    public void ReleaseLeftOver()
    {
        if (buffer != null)
            DebugLog.Error("Unexpected ReleaseUIRenderBuffers");
        ReleaseUIRenderBuffers();
    }

    public void ReleaseUIRenderBuffers()
    {
        world.Commands.ReleaseTemporary(Buffer);
        buffer = null;
    }
}
