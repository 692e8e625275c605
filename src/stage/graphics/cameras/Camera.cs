using Stage.Graphics;

namespace Stage;

public enum CameraClear
{
    Skybox = 1,
    SolidColor = 2,
    Color = SolidColor,
    Depth = 3,
    Nothing = 4,
}

/// <summary>What a camera is for. A scene-view camera belongs to a tool and is never paired with a UI camera.</summary>
public enum CameraKind
{
    Game = 1,
    SceneView = 2,
}

/// <summary>
/// The rendering path. There is only forward rendering: one draw lights a surface with all its lights.
/// </summary>
public enum RenderPath
{
    Forward = 1,
}

/// <summary>
/// Draws what it sees to the window or a texture. Cameras of lower depth draw first. Screen points are in pixels from
/// the lower left corner, with the distance along the view as z.
/// </summary>
public sealed partial class Camera : Behaviour
{
    private Matrix4x4? ownView;
    private Matrix4x4? ownProjection;
    private float? ownAspect;
    private Vector3? lastPosition;

    /// <summary>The enabled camera tagged "MainCamera".</summary>
    public static Camera? Main => StageHost.Current.Graphics.Cameras.Find(camera => camera.Tag == "MainCamera");
    public static Camera[] AllCameras => [.. StageHost.Current.Graphics.Cameras];

    /// <summary>The camera that is rendering now, or null.</summary>
    public static Camera? Current => StageHost.Current.Graphics.CurrentCamera;

    public delegate void CameraCallback(Camera camera);

    /// <summary>Callbacks for every camera: before culling, before rendering, and after rendering.</summary>
    public static CameraCallback? WillCull
    {
        get => StageHost.Current.Graphics.CameraWillCull;
        set => StageHost.Current.Graphics.CameraWillCull = value;
    }
    public static CameraCallback? WillRender
    {
        get => StageHost.Current.Graphics.CameraWillRender;
        set => StageHost.Current.Graphics.CameraWillRender = value;
    }
    public static CameraCallback? DidRender
    {
        get => StageHost.Current.Graphics.CameraDidRender;
        set => StageHost.Current.Graphics.CameraDidRender = value;
    }

    public CameraKind Kind { get; set; } = CameraKind.Game;
    public RenderPath RenderPath => RenderPath.Forward;
    public float Depth { get; set; }
    public CameraClear ClearFlags { get; set; } = CameraClear.Skybox;
    public Color BackgroundColor { get; set; } = new(0.19f, 0.3f, 0.47f, 0f);
    public int CullingMask { get; set; } = -1;
    public bool Orthographic { get; set; }

    /// <summary>Half the height of the orthographic view, in world units.</summary>
    public float OrthographicSize { get; set; } = 5f;

    /// <summary>The vertical field of view, in degrees.</summary>
    public float FieldOfView { get; set; } = 60f;

    /// <summary>
    /// The distance from which the camera sees. Perspective needs at least 0.01; a smaller value counts as that.
    /// </summary>
    public float NearClip { get; set; } = 0.3f;

    internal float NearestDrawn => Orthographic ? NearClip : MathF.Max(NearClip, 0.01f);
    public float FarClip { get; set; } = 1000f;

    /// <summary>The part of the target to draw to, in fractions of its size. It is clipped to the target.</summary>
    public Rect Viewport { get; set; } = new(0, 0, 1, 1);

    /// <summary>
    /// What the camera draws to; null means the window. Once the texture is destroyed, the camera draws nothing until it
    /// gets another target.
    /// </summary>
    public RenderTexture? TargetTexture { get; set; }
    internal bool HasLostTarget => TargetTexture == null && !ReferenceEquals(TargetTexture, null);
    public bool AllowHdr { get; set; } = true;
    public bool AllowMultisampling { get; set; } = true;

    /// <summary>Makes the depth of opaque geometry available to shaders as "_CameraDepthTexture".</summary>
    public bool NeedsDepthTexture { get; set; }

    /// <summary>Overrides the scene's skybox for this camera.</summary>
    public SceneMaterial? Skybox { get; set; }

    /// <summary>Command buffers that are executed in every frame.</summary>
    internal StepBuffers<CameraStep> Buffers { get; } = new();
    public int CommandBufferCount => Buffers.Count;

    public void AddCommandBuffer(CameraStep at, CommandBuffer buffer) => Buffers.Add(at, buffer);

    public void RemoveCommandBuffer(CameraStep at, CommandBuffer buffer) => Buffers.Remove(at, buffer);

    public CommandBuffer[] GetCommandBuffers(CameraStep at) => Buffers.At(at);

    public void RemoveAllCommandBuffers() => Buffers.Clear();

    internal Shader? ReplacementShader { get; private set; }
    internal string ReplacementTag { get; private set; } = "";

    /// <summary>
    /// Draws everything with another shader. Each surface is drawn with the pass named like its value of the tag, and
    /// is skipped if there is no such pass. With an empty tag, the first pass draws everything.
    /// </summary>
    public void SetReplacementShader(Shader? shader, string tag) =>
        (ReplacementShader, ReplacementTag) = (shader, tag ?? "");

    public void ResetReplacementShader() => SetReplacementShader(null, "");

    /// <summary>The culling distance of each layer. Zero, or a missing entry, means the far plane.</summary>
    public float[] LayerCullDistances
    {
        get;
        set => field = value ?? [];
    } = [];

    /// <summary>Measures the layer culling distances radially instead of along the view direction.</summary>
    public bool LayerCullSpherical { get; set; }

    /// <summary>
    /// Transparent objects are drawn in order along this direction of the world, the farthest first. Zero means by their
    /// distance. A flat game that is seen from above sets (0, 1, 0), so that who stands lower covers who stands higher.
    /// </summary>
    public Vector3 TransparentSortAxis { get; set; }

    /// <summary>How fast the camera moved to where it drew the last frame, in units per second.</summary>
    public Vector3 Velocity { get; private set; }

    internal void UpdateVelocity()
    {
        Vector3 position = Node.Position;
        Velocity = lastPosition is { } last && Time.Delta > 0f ? (position - last) / Time.Delta : Vector3.Zero;
        lastPosition = position;
    }

    private Vector2 TargetSize =>
        TargetTexture != null ? new(TargetTexture.Width, TargetTexture.Height) : new(Screen.Width, Screen.Height);

    internal Rect ShownViewport
    {
        get
        {
            float left = Inside(Viewport.X);
            float low = Inside(Viewport.Y);
            return new(left, low, Inside(Viewport.XMax) - left, Inside(Viewport.YMax) - low);

            static float Inside(float fraction) => fraction > 0f ? MathF.Min(fraction, 1f) : 0f;
        }
    }

    /// <summary>The viewport in whole pixels.</summary>
    [NotAuthored]
    public Rect PixelRect
    {
        get
        {
            Vector2 size = TargetSize;
            Rect part = ShownViewport;
            float left = MathF.Round(part.X * size.X);
            float low = MathF.Round(part.Y * size.Y);
            return new(
                left,
                low,
                MathF.Max(1f, MathF.Round(part.XMax * size.X) - left),
                MathF.Max(1f, MathF.Round(part.YMax * size.Y) - low)
            );
        }
        set =>
            Viewport = new(
                value.X / TargetSize.X,
                value.Y / TargetSize.Y,
                value.Width / TargetSize.X,
                value.Height / TargetSize.Y
            );
    }
    public int PixelWidth => (int)PixelRect.Width;
    public int PixelHeight => (int)PixelRect.Height;

    /// <summary>Width divided by height. It is derived from the viewport until it is set.</summary>
    [NotAuthored]
    public float Aspect
    {
        get => ownAspect ?? (float)PixelWidth / PixelHeight;
        set => ownAspect = value;
    }

    public void ResetAspect() => ownAspect = null;

    /// <summary>The view matrix; camera space looks along -z. It is derived from the node until it is set.</summary>
    [NotAuthored]
    public Matrix4x4 WorldToCamera
    {
        get => ownView ?? ViewFrom(Node.Rotation);
        set => ownView = value;
    }

    private Matrix4x4 ViewFrom(Quaternion rotation) =>
        Matrix4x4.Trs(Node.Position, rotation, Vector3.One).Inverse * Matrix4x4.Scale(new(1, 1, -1));

    public void ResetWorldToCamera() => ownView = null;

    public Matrix4x4 CameraToWorld => WorldToCamera.Inverse;

    [NotAuthored]
    public Matrix4x4 Projection
    {
        get
        {
            if (ownProjection is { } own)
                return own;
            if (!Orthographic)
                return Matrix4x4.Perspective(FieldOfView, Aspect, NearestDrawn, FarClip);
            float height = OrthographicSize;
            float width = height * Aspect;
            return Matrix4x4.Orthographic(-width, width, -height, height, NearClip, FarClip);
        }
        set => ownProjection = value;
    }

    public void ResetProjection() => ownProjection = null;

    /// <summary>
    /// Returns a projection that cuts off what lies behind a plane in the world, for setting as
    /// <see cref="Projection"/>. The camera of a mirror or a portal needs it, or it would see what stands in between.
    /// </summary>
    /// <param name="normal">The plane's normal, on the side that is drawn.</param>
    public Matrix4x4 ObliqueProjection(Vector3 point, Vector3 normal)
    {
        Matrix4x4 view = WorldToCamera;
        Matrix4x4 projection = Projection;
        Vector3 n = view.MultiplyVector(normal);
        Vector4 plane = new(n.X, n.Y, n.Z, -Vector3.Dot(n, view.MultiplyPoint3x4(point)));
        // The far plane turns along with the near one. It still holds the corner that is farthest from the near one.
        Vector3 farthest = InView(new(n.X < 0f ? 0 : 1, n.Y < 0f ? 0 : 1, FarClip));
        Vector4 corner = new(farthest.X, farthest.Y, farthest.Z, 1f);
        plane *= 2f * (corner * projection).W / Vector4.Dot(plane, corner);
        for (int row = 0; row < 4; row++)
            projection[row, 2] = plane[row] - projection[row, 3];
        return projection;
    }

    public Vector3 WorldToViewportPoint(Vector3 point)
    {
        Vector3 inView = WorldToCamera.MultiplyPoint3x4(point);
        Vector4 clip = new Vector4(inView.X, inView.Y, inView.Z, 1f) * Projection;
        float w = clip.W == 0f ? 1f : clip.W;
        return new(clip.X / w * 0.5f + 0.5f, clip.Y / w * 0.5f + 0.5f, -inView.Z);
    }

    public Vector3 ViewportToWorldPoint(Vector3 point) => CameraToWorld.MultiplyPoint3x4(InView(point));

    /// <summary>
    /// Returns a viewport point in camera space. This does not use the projection's depth, which an oblique near plane
    /// makes different across the view.
    /// </summary>
    private Vector3 InView(Vector3 point)
    {
        Matrix4x4 projection = Projection;
        float x = point.X * 2f - 1f;
        float y = point.Y * 2f - 1f;
        // What each coordinate adds to the distance from the wanted column and row of the view, which must become zero.
        Vector4 column = new(Across(0), Across(1), Across(2), Across(3));
        Vector4 row = new(Along(0), Along(1), Along(2), Along(3));
        float right = column.Z * point.Z - column.W;
        float up = row.Z * point.Z - row.W;
        float scale = 1f / (column.X * row.Y - column.Y * row.X);
        return new((right * row.Y - up * column.Y) * scale, (up * column.X - right * row.X) * scale, -point.Z);

        float Across(int i) => projection[i, 0] - x * projection[i, 3];
        float Along(int i) => projection[i, 1] - y * projection[i, 3];
    }

    /// <summary>
    /// Returns the corners of what the camera sees at a distance, in the world: lower left, upper left, upper right and
    /// lower right.
    /// </summary>
    public Vector3[] GetViewCorners(float distance) =>
        [
            ViewportToWorldPoint(new(0, 0, distance)),
            ViewportToWorldPoint(new(0, 1, distance)),
            ViewportToWorldPoint(new(1, 1, distance)),
            ViewportToWorldPoint(new(1, 0, distance)),
        ];

    public Vector3 WorldToScreenPoint(Vector3 point) => ViewportToScreenPoint(WorldToViewportPoint(point));

    public Vector3 ScreenToWorldPoint(Vector3 point) => ViewportToWorldPoint(ScreenToViewportPoint(point));

    public Vector3 ViewportToScreenPoint(Vector3 point)
    {
        Rect r = PixelRect;
        return new(r.X + point.X * r.Width, r.Y + point.Y * r.Height, point.Z);
    }

    public Vector3 ScreenToViewportPoint(Vector3 point)
    {
        Rect r = PixelRect;
        return new((point.X - r.X) / r.Width, (point.Y - r.Y) / r.Height, point.Z);
    }

    public Ray ScreenPointToRay(Vector3 point) => ViewportPointToRay(ScreenToViewportPoint(point));

    /// <summary>Returns the ray through a viewport point, starting at the near plane.</summary>
    public Ray ViewportPointToRay(Vector3 point)
    {
        Matrix4x4 back = (WorldToCamera * Projection).Inverse;
        Vector3 near = back.MultiplyPoint(new(point.X * 2f - 1f, point.Y * 2f - 1f, -1f));
        Vector3 far = back.MultiplyPoint(new(point.X * 2f - 1f, point.Y * 2f - 1f, 1f));
        return new(near, far - near);
    }

    /// <summary>
    /// Renders immediately, even if disabled. It may be called from another camera's
    /// <see cref="GraphicsWorld.CameraBegins"/> handler.
    /// </summary>
    public void Render()
    {
        StageHost.Current.Graphics.UpdatePictures();
        StageHost.Current.Graphics.Render(this);
    }

    /// <summary>Draws once with a replacement shader.</summary>
    public void RenderWithShader(Shader shader, string tag)
    {
        var (shaderBefore, tagBefore) = (ReplacementShader, ReplacementTag);
        SetReplacementShader(shader, tag);
        try
        {
            Render();
        }
        finally
        {
            SetReplacementShader(shaderBefore, tagBefore);
        }
    }

    /// <summary>Copies another camera's position, rotation and settings.</summary>
    public void CopyFrom(Camera other)
    {
        (Node.Position, Node.Rotation) = (other.Node.Position, other.Node.Rotation);
        ownView = other.ownView;
        ownProjection = other.ownProjection;
        ownAspect = other.ownAspect;
        Orthographic = other.Orthographic;
        OrthographicSize = other.OrthographicSize;
        FieldOfView = other.FieldOfView;
        NearClip = other.NearClip;
        FarClip = other.FarClip;
        Depth = other.Depth;
        ClearFlags = other.ClearFlags;
        BackgroundColor = other.BackgroundColor;
        Skybox = other.Skybox;
        CullingMask = other.CullingMask;
        LayerCullDistances = [.. other.LayerCullDistances];
        LayerCullSpherical = other.LayerCullSpherical;
        TransparentSortAxis = other.TransparentSortAxis;
        Viewport = other.Viewport;
        TargetTexture = other.TargetTexture;
        AllowHdr = other.AllowHdr;
        AllowMultisampling = other.AllowMultisampling;
    }

    /// <summary>The frustum planes: left, right, bottom, top, near, far. Their normals point inwards.</summary>
    public Plane[] ViewPlanes => new Frustum(WorldToCamera * Projection).Planes;

    /// <summary>Whether a box in world space lies at least partly inside the frustum.</summary>
    public bool IsInView(Bounds bounds) => new Frustum(WorldToCamera * Projection).Intersects(bounds);

    private protected override void Joined() => StageHost.Current.Graphics.Cameras.Add(this);

    private protected override void Left()
    {
        StageHost.Current.Graphics.Cameras.Remove(this);
        (lastPosition, Velocity) = (null, Vector3.Zero);
    }
}
