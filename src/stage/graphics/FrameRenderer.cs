/*
 * Turns the world's active cameras into a finished picture on world.Screen. The parameterless
 * Render sets the frame's globals, passes the cameras on one at a time, then draws overlays and
 * releases what the frame used. Render(Camera) collects a CameraView and hands it to RenderScene,
 * which draws into a pooled target and copies the result into place, or to RenderUi, which draws
 * encoded colours. Both must set view.Color before Bind, and a step that binds another target
 * midway must be followed by Bind. Global shader values, CurrentCamera and the target pool are
 * shared through the world.
 */
namespace Stage.Graphics;

/// <summary>Draws one frame: cameras by depth, each with shadows, solid surfaces, sky, see-through ones and screen effects, then the
/// overlay canvases.</summary>
internal sealed class FrameRenderer(GraphicsWorld world)
{
    private static readonly int CameraPosition = Shader.PropertyToId("_CameraPosition"), ScreenSize = Shader.PropertyToId("_ScreenSize"),
        TimeId = Shader.PropertyToId("_Time"), ClipToWorld = Shader.PropertyToId("_ClipToWorld"), DepthRange = Shader.PropertyToId("_DepthRange"),
        DepthTexture = Shader.PropertyToId("_CameraDepthTexture"), OpaqueTexture = Shader.PropertyToId("_CameraOpaqueTexture"),
        NoOpaqueTexture = Shader.PropertyToId("_GlobalNoOpaqueTex"), BlitTexture = Shader.PropertyToId("_BlitTex");
    private const string UiGamma = "UI_SIMULATE_GAMMA";
    /// <summary>
    /// Passes of the built-in copy material: colours unchanged, encoded on the way to the screen,
    /// or decoded when encoded colours are read back.
    /// </summary>
    private const int CopyPass = 0, EncodePass = 1, DecodePass = 2;

    private readonly ImmediateCommands commands = world.Commands;
    private readonly SceneLights lights = new(world);
    private readonly SunShadows shadows = new(world);
    private readonly PostProcessStage post = new(world);
    private readonly int motionShadows = Layers.GetMask("MotionShadow");
    /// <summary>
    /// Counts frames. Collect receives it, and a renderer whose SeenInFrame equals it at the end of
    /// the frame counts as seen. Cameras rendered between frames reuse the last number.
    /// </summary>
    private int number;

    internal UICameraCtrl UiCameras { get; } = new(world);

    public void Render()
    {
        number++;
        float time = Time.Now;
        // At 20 seconds this holds (1, 20, 40, 60).
        Shader.SetGlobalVector(TimeId, new(time / 20f, time, time * 2f, time * 3f));
        world.TellFrameBegins();
        world.Gizmos.Collect(StageHost.Current);
        commands.SetRenderTarget(world.Screen);
        commands.ClearRenderTarget(true, true, Color.Black);

        // A sorted snapshot, so callbacks may add or remove cameras while it is walked. The sort
        // is stable: cameras of equal depth keep their list order, also through the second sort
        // below.
        Camera[] cameras = [.. world.Cameras.OrderBy(c => c.Depth)];
        UiCameras.UpdateDataByCameras(cameras);
        // Textures first, so that the others see this frame's.
        foreach (Camera camera in cameras.OrderBy(c => c.TargetTexture == null))
            if (camera != null && camera.IsActiveAndEnabled) DebugLog.Guard(() => Render(camera));
        UiCameras.ReleaseLeftOver();
        DrawOverlays();

        commands.ReleaseAll();
        world.LooseMeshes.Clear();
        world.Gizmos.Clear();
        // Runs after every camera had its turn, so one camera seeing the renderer is enough. The
        // array copy allows the list to change during the calls.
        foreach (Renderer renderer in world.Renderers.All.ToArray()) renderer.Saw(renderer.SeenInFrame == number);
    }

    /// <summary>One camera, whole. Cameras can be nested: what the outer one had bound is bound again by it.</summary>
    public void Render(Camera camera)
    {
        Camera? outer = world.CurrentCamera;
        GraphicsWorld.Tell(world.CameraWillCull, camera);
        // Created after the CameraWillCull handlers ran, so changes they make to the camera still
        // count for this view.
        CameraView view = new(world, camera);
        view.Collect(number);
        world.CurrentCamera = camera;
        world.TellCameraBegins(camera);
        view.TellRenderers();
        GraphicsWorld.Tell(world.CameraWillRender, camera);
        // Set again after the callbacks, so that drawing starts with this camera as the current
        // one even if a handler has rendered others.
        world.CurrentCamera = camera;
        try
        {
            if (view.UIRenderType == UIRenderType.UI) RenderUi(view);
            else RenderScene(view);
            GraphicsWorld.Tell(world.CameraDidRender, camera);
        }
        finally { world.CurrentCamera = outer; }
    }

    private void RenderScene(CameraView view)
    {
        Camera camera = view.Camera;
        PipelineSettings pipeline = world.Pipeline;
        RenderTexture target = camera.TargetTexture != null ? camera.TargetTexture : world.Screen;
        // Only the screen is scaled: at 0.5, a camera 1920 pixels wide draws 960 and the final
        // copy stretches them. Texture targets keep their full size.
        float scale = target == world.Screen ? pipeline.RenderScale : 1f;
        int width = Math.Max(1, (int)(camera.PixelWidth * scale)), height = Math.Max(1, (int)(camera.PixelHeight * scale));
        // Without camera data the mask is -1, which has every layer bit set.
        world.Volumes.Blend(view.Data == null ? -1 : view.Data.VolumeLayers);

        Light? sun = lights.Sun;
        SetCamera(view, width, height);
        lights.Apply(view, sun);
        shadows.Render(view, sun);

        bool isDepthOnly = target.Format == TextureFormat.Depth24Stencil8;
        // Kept between 1 and the device's maximum: with a maximum of 8, a setting of 16 gives 8
        // and a setting of 0 gives 1.
        int samples = camera.AllowMultisampling ? Math.Min(Math.Max(1, pipeline.Samples), world.Device.MaxSamples) : 1;
        // A depth-only target is drawn into directly. Otherwise the picture comes from the pool
        // and has to be returned below.
        view.Color = isDepthOnly ? target : world.Targets.Take(width, height, 24, camera.AllowHdr ? TextureFormat.Rgba16F : TextureFormat.Rgba8, samples);
        // In unscaled pixels of the final target, unlike width and height.
        Rect place = new(camera.Viewport.X * target.Width, camera.Viewport.Y * target.Height, camera.PixelWidth, camera.PixelHeight);
        Begin(view, target, place);
        // Nothing was taken from the pool and there is no colour to copy, so the remaining steps
        // do not apply.
        if (isDepthOnly) { view.DrawSolid(); return; }

        Join(CameraStep.BeforeOpaque, view);
        view.DrawSolid();
        if (camera.ClearFlags == CameraClear.Skybox) DrawSky();
        // Comes after the sky and before see-through surfaces, so the copied colours contain the
        // one but not the other.
        CopyForReading(view, width, height);
        Join(CameraStep.AfterOpaque, view);
        view.DrawSeeThrough();
        Join(CameraStep.AfterTransparent, view);
        view.DrawAgain(true, motionShadows, "MotionOnlyDepth");
        view.DrawAgain(true, motionShadows, "MotionBlend");
        world.Gizmos.Draw(world, view);

        bool toScreen = target == world.Screen;
        if (toScreen && UiCameras.NeedUIBuffer && UiCameras.CheckIsCameraPairScene(view))
        {
            // The buffer takes the screen's place and is filled whole. toScreen stays true, so
            // colours are encoded for it just as for the screen.
            target = UiCameras.CreateBufferAfterScene(camera);
            place = new(0, 0, target.Width, target.Height);
        }
        if (view.Data != null && view.Data.PostProcessing) post.Render(view, target, place, toScreen);
        else Copy(view.Color, target, place, toScreen ? EncodePass : CopyPass);
        // Only after the copy or the effects have read it. From here on view.Color belongs to the
        // pool, which is why Join does not bind it after the last step.
        world.Targets.Return(view.Color);
        Join(CameraStep.AfterEverything, view);
        // Released after the last step, so its handlers can still read both textures.
        commands.ReleaseTemporary(DepthTexture);
        commands.ReleaseTemporary(OpaqueTexture);
    }

    private void SetCamera(CameraView view, int width, int height)
    {
        Camera camera = view.Camera;
        commands.SetGlobalVector(CameraPosition, new(view.Position.X, view.Position.Y, view.Position.Z, 1));
        // For 1920 by 1080 the last two values are 1/1920 and 1/1080, the size of one pixel.
        commands.SetGlobalVector(ScreenSize, new(width, height, 1f / width, 1f / height));
        commands.SetGlobalVector(DepthRange, new(camera.NearClip, camera.FarClip, camera.Orthographic ? 1 : 0, 0));
        commands.SetGlobalMatrix(ClipToWorld, (view.View * view.Projection).Inverse);
    }

    /// <summary>Binds the camera's picture and clears it as the camera asks.</summary>
    private void Begin(CameraView view, RenderTexture target, Rect place)
    {
        Bind(view);
        Camera camera = view.Camera;
        bool keeps = camera.ClearFlags is CameraClear.Depth or CameraClear.Nothing;
        // Clears colour in every case, since a pooled target can still hold another picture. The
        // background is converted because the scene is drawn in linear colours.
        commands.ClearRenderTarget(true, true, camera.ClearFlags == CameraClear.SolidColor ? camera.BackgroundColor.Linear : Color.Clear);
        if (!keeps || view.Color == target) return;
        // It draws over what is there: the picture begins with that.
        Vector4 part = new(place.Width / target.Width, place.Height / target.Height, place.X / target.Width, place.Y / target.Height);
        // The scale and offset select the camera's part of the target: the right half gives (0.5,
        // 1, 0.5, 0). The material is shared, so they are reset after the copy.
        SceneMaterial copy = world.BuiltIn.Copy;
        copy.SetVector("_MainTex_ST", part);
        commands.Blit(target, view.Color, copy, target == world.Screen ? DecodePass : CopyPass);
        copy.SetVector("_MainTex_ST", new(1, 1, 0, 0));
    }

    private void Bind(CameraView view)
    {
        commands.SetRenderTarget(view.Color);
        commands.SetViewProjection(view.View, view.Projection);
    }

    private void Join(CameraStep step, CameraView view)
    {
        // With nobody to draw, the target is still bound and Bind can be skipped too.
        if (!world.HasListeners && view.Camera.Buffers.Count == 0) return;
        foreach (var (at, buffer) in view.Camera.Buffers.ToArray()) if (at == step) DebugLog.Guard(() => world.Execute(buffer));
        world.TellCameraDraws(step, view);
        // Buffers and handlers may have bound other targets or matrices, so the camera's own are
        // restored for the next step.
        if (step != CameraStep.AfterEverything) Bind(view);
    }

    private void DrawSky()
    {
        SceneMaterial? sky = world.Lighting.Sky;
        world.Device.Draw(new() { Mesh = world.BuiltIn.FullScreen, Matrix = Matrix4x4.Identity, Material = sky == null ? world.BuiltIn.Sky : sky });
    }

    /// <summary>What is solid, for those that look through it or measure against it.</summary>
    private void CopyForReading(CameraView view, int width, int height)
    {
        CameraData? data = view.Data;
        // Effects ask for depth only if they are switched on for this camera; its own request
        // counts regardless.
        if (data != null && (data.NeedsDepthTexture || data.PostProcessing && post.NeedsDepth))
        {
            // Registers the target under the global id, from which the next line fetches it. Its
            // size must equal that of view.Color, as CopyDepth requires.
            commands.GetTemporary(DepthTexture, width, height, 24, TextureFormat.Depth24Stencil8, FilterMode.Point);
            world.Device.CopyDepth(view.Color, (RenderTexture)world.Globals.Values.Texture(DepthTexture)!);
        }
        bool opaque = data != null && data.NeedsOpaqueTexture;
        if (opaque)
        {
            commands.GetTemporary(OpaqueTexture, width, height, 0, view.Color.Format);
            commands.Blit(view.Color, OpaqueTexture);
        }
        // Set for each camera, so that shaders do not rely on an earlier camera's opaque texture.
        commands.SetGlobalFloat(NoOpaqueTexture, opaque ? 0 : 1);
        Bind(view);
    }

    private void Copy(RenderTexture from, RenderTexture to, Rect place, int pass)
    {
        commands.SetRenderTarget(to);
        commands.SetViewport(place);
        commands.Blit(from, default, world.BuiltIn.Copy, pass);
    }

    /// <summary>The user interface blends as encoded colours, so it draws straight into its target.</summary>
    private void RenderUi(CameraView view)
    {
        Camera camera = view.Camera;
        RenderTexture screen = camera.TargetTexture != null ? camera.TargetTexture : world.Screen;
        bool isBuffered = UiCameras.NeedUIBuffer;
        RenderTexture target = view.Color = isBuffered ? UiCameras.CheckAndCreateRTForUICamera(view) : screen;
        // Relative to the final target, even when drawing goes to a buffer first. The buffer is
        // drawn whole and placed by the copy at the end.
        Rect place = new(camera.Viewport.X * screen.Width, camera.Viewport.Y * screen.Height, camera.PixelWidth, camera.PixelHeight);
        commands.EnableKeyword(UiGamma);
        SetCamera(view, target.Width, target.Height);
        lights.Apply(view, lights.Sun);
        commands.SetGlobalFloat(NoOpaqueTexture, 1);
        Bind(view);
        if (!isBuffered) commands.SetViewport(place);
        // A camera that clears only depth keeps the colours if it is paired with another.
        // Unpaired, it starts from black.
        bool clearsColor = camera.ClearFlags is CameraClear.SolidColor or CameraClear.Skybox
            || camera.ClearFlags == CameraClear.Depth && !UiCameras.CheckIsCameraPairUI(view);
        // The background stays unconverted, unlike in Begin, because colours here are already
        // encoded.
        if (camera.ClearFlags != CameraClear.Nothing) commands.ClearRenderTarget(true, clearsColor, camera.ClearFlags == CameraClear.SolidColor ? camera.BackgroundColor : Color.Black);
        view.DrawSolid();
        view.DrawSeeThrough();
        if (isBuffered)
        {
            commands.SetGlobalTexture(BlitTexture, target);
            Copy(target, screen, place, world.Pipeline.ScreenNeedsEncoding ? CopyPass : DecodePass);
            UiCameras.ReleaseUIRenderBuffers();
        }
        // The keyword is global: left on, it would also apply to scene cameras drawn next.
        commands.DisableKeyword(UiGamma);
    }

    private void DrawOverlays()
    {
        // The layer outranks the order: layer 0 with order 50 is drawn before layer 1 with order
        // 0, and so lies beneath it.
        UiDrawing[] overlays = [.. world.Canvases.Where(c => c.Place == UiPlace.Overlay).OrderBy(c => c.SortingLayer).ThenBy(c => c.SortingOrder)];
        if (overlays.Length == 0) return;
        commands.SetRenderTarget(world.Screen);
        // Clears depth only, so the cameras' picture stays visible under the overlays.
        commands.ClearRenderTarget(true, false, default);
        commands.EnableKeyword(UiGamma);
        // One unit is one screen pixel, with x from 0 to Width and y from 0 to Height.
        commands.SetViewProjection(Matrix4x4.Identity, Matrix4x4.Orthographic(0, world.Width, 0, world.Height, -100000f, 100000f));
        foreach (UiDrawing canvas in overlays) world.Draw(canvas);
        commands.DisableKeyword(UiGamma);
    }
}
