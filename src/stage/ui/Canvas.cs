using Stage.UI;
using Stage.UIEvents;

namespace Stage;

public enum CanvasRenderMode
{
    Overlay,
    Camera,
    World,
}

/// <summary>
/// The root of a UI hierarchy. An overlay is drawn in screen space, a camera canvas at a fixed distance in front of its
/// camera, and a world canvas in the scene. A nested canvas is drawn with its parent unless it overrides sorting.
/// </summary>
[Requires(typeof(RectNode))]
public sealed class Canvas : Behaviour
{
    private CanvasRenderMode renderMode;
    private float scaleFactor = 1f;
    private bool overrideSorting;
    private bool pixelPerfect;
    private int sortingOrder;
    private int sortingLayer;

    public CanvasRenderMode RenderMode
    {
        get => IsRootCanvas ? renderMode : RootCanvas.RenderMode;
        set
        {
            renderMode = value;
            Ui?.CanvasesChanged();
        }
    }

    /// <summary>
    /// The camera that renders a camera canvas, or that is used for raycasts into a world canvas. A camera canvas
    /// without a camera behaves as an overlay.
    /// </summary>
    public Camera? WorldCamera { get; set; }
    public float PlaneDistance { get; set; } = 100f;

    /// <summary>Screen pixels per canvas unit.</summary>
    public float ScaleFactor
    {
        get => IsRootCanvas ? scaleFactor : RootCanvas.ScaleFactor;
        set
        {
            if (!(value > 0f) || value == scaleFactor)
                return;
            scaleFactor = value;
            Place();
            Ui?.AllDirty(this);
        }
    }

    /// <summary>Sprite pixels per canvas unit.</summary>
    public float ReferencePixelsPerUnit { get; set; } = 100f;
    public bool PixelPerfect
    {
        get => pixelPerfect;
        set
        {
            pixelPerfect = value;
            Ui?.AllDirty(this);
        }
    }
    internal bool IsPixelPerfect => RootCanvas.pixelPerfect && RenderMode != CanvasRenderMode.World;
    public int SortingOrder
    {
        get => sortingOrder;
        set
        {
            sortingOrder = value;
            Ui?.CanvasesChanged();
        }
    }
    public int SortingLayer
    {
        get => sortingLayer;
        set
        {
            sortingLayer = value;
            Ui?.CanvasesChanged();
        }
    }

    /// <summary>Gives a nested canvas its own sorting order, and exempts it from the masks of its ancestors.</summary>
    public bool OverrideSorting
    {
        get => overrideSorting;
        set
        {
            if (overrideSorting == value)
                return;
            overrideSorting = value;
            Ui?.CanvasesChanged();
            if (IsActiveAndEnabled)
                NotifyDescendants();
        }
    }

    public bool IsRootCanvas => RootCanvas == this;

    /// <summary>The topmost ancestor canvas, or this canvas.</summary>
    public Canvas RootCanvas
    {
        get
        {
            Canvas root = this;
            for (Canvas? above = Above(Node.Parent); above != null; above = Above(above.Node.Parent))
                root = above;
            return root;
        }
    }

    /// <summary>
    /// The canvas that this one is batched with: the nearest one that overrides sorting, or the root.
    /// </summary>
    internal Canvas SortingRoot =>
        overrideSorting || Above(Node.Parent) is var above && above == null ? this : above!.SortingRoot;

    /// <summary>The part of the screen that the canvas covers.</summary>
    public Rect PixelRect
    {
        get
        {
            Canvas root = RootCanvas;
            Graphics.GraphicsWorld screen = StageHost.Current.Graphics;
            return root.ShowsThroughCamera ? root.WorldCamera!.PixelRect : new(0, 0, screen.Width, screen.Height);
        }
    }

    /// <summary>The index of this canvas in the draw order of all canvases.</summary>
    public int RenderOrder => StageHost.Current.Ui.RenderOrderOf(this);

    /// <summary>The camera used for pointer raycasts, or null for a screen-space overlay.</summary>
    internal Camera? EventCamera
    {
        get
        {
            Canvas root = RootCanvas;
            if (root.renderMode == CanvasRenderMode.Overlay)
                return null;
            if (root.WorldCamera != null)
                return root.WorldCamera;
            return root.renderMode == CanvasRenderMode.World ? Camera.Main : null;
        }
    }

    internal bool IsOverlay => renderMode != CanvasRenderMode.World && !ShowsThroughCamera;
    internal bool ShowsThroughCamera => renderMode == CanvasRenderMode.Camera && WorldCamera != null;
    private static UiWorld? Ui => StageHost.IsRunning ? StageHost.Current.Ui : null;

    /// <summary>Immediately rebuilds everything that is dirty in all canvases.</summary>
    public static void ForceUpdateCanvases() => StageHost.Current.Ui.UpdateNow();

    public delegate void WillRenderCallback();

    /// <summary>Raised each frame before the canvases are rebuilt.</summary>
    public static event WillRenderCallback? WillRenderCanvases
    {
        add => StageHost.Current.Ui.WillRender += value;
        remove => StageHost.Current.Ui.WillRender -= value;
    }

    /// <summary>Returns the nearest enabled canvas on this node or its ancestors.</summary>
    internal static Canvas? Above(SceneNode? node)
    {
        for (; node != null; node = node.Parent)
            foreach (Component component in node.Owner.ComponentList)
                if (component is Canvas { Enabled: true } canvas)
                    return canvas;
        return null;
    }

    protected override void WhenEnabled()
    {
        Ui?.Join(this);
        Place();
        NotifyDescendants();
    }

    protected override void WhenDisabled()
    {
        Ui?.Leave(this);
        NotifyDescendants();
    }

    protected internal override void WhenParentChanged() => Ui?.CanvasesChanged();

    private void NotifyDescendants()
    {
        foreach (UIBehaviour behaviour in GetComponentsInChildren<UIBehaviour>())
            if (behaviour.IsActive())
                behaviour.WhenCanvasChanged();
    }

    /// <summary>Fits a root canvas to its screen or camera.</summary>
    internal void Place()
    {
        if (Node is not RectNode rect || !IsActiveAndEnabled || !IsRootCanvas || renderMode == CanvasRenderMode.World)
            return;
        Vector2 pixels = PixelRect.Size;
        rect.AnchorMin = rect.AnchorMax = Vector2.Zero;
        rect.Pivot = new(0.5f, 0.5f);
        rect.SizeDelta = pixels / scaleFactor;
        if (!ShowsThroughCamera)
        {
            Set(rect, pixels * 0.5f, Quaternion.Identity, scaleFactor);
            return;
        }
        Camera camera = WorldCamera!;
        float height = camera.Orthographic
            ? camera.OrthographicSize * 2f
            : 2f * PlaneDistance * MathF.Tan(camera.FieldOfView * 0.5f * Maths.DegToRad);
        float scale = height / pixels.Y * scaleFactor;
        if (camera.Node.IsChildOf(rect))
        {
            // The camera is a child of the canvas, so moving the canvas would move it too. Move the camera instead.
            Set(rect, rect.Position, rect.Rotation, scale);
            Vector3 before = rect.Position - rect.Forward * PlaneDistance;
            if (Vector3.Distance(camera.Node.Position, before) > 0.001f)
                camera.Node.Position = before;
            return;
        }
        Set(rect, camera.Node.Position + camera.Node.Forward * PlaneDistance, camera.Node.Rotation, scale);
    }

    private static void Set(RectNode rect, Vector3 position, Quaternion rotation, float scale)
    {
        if (rect.Position != position)
            rect.Position = position;
        if (rect.Rotation != rotation)
            rect.Rotation = rotation;
        // Compensate for the scale of the parent.
        Vector3 above = rect.Parent == null ? Vector3.One : rect.Parent.WorldScale;
        Vector3 local = new(scale / NotZero(above.X), scale / NotZero(above.Y), scale / NotZero(above.Z));
        if (rect.LocalScale != local)
            rect.LocalScale = local;
    }

    private static float NotZero(float value) => value == 0f ? 1f : value;
}
