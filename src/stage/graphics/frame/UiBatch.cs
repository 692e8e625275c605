namespace Stage.Graphics;

/// <summary>A run of a canvas's triangles that one draw shows.</summary>
/// <param name="FirstIndex">Where it begins in <see cref="UiDrawing.Indices"/>.</param>
/// <param name="Material">
/// None: the standard UI material. Masks hand over a variant of theirs with <see cref="SceneMaterial.Stencil"/> set.
/// </param>
/// <param name="Texture">Shaders see it as "_MainTex"; none: white.</param>
/// <param name="Clip">Nothing outside this rectangle of the canvas's own space is drawn.</param>
public readonly record struct UiBatch(
    int FirstIndex,
    int IndexCount,
    SceneMaterial? Material,
    Texture? Texture,
    Rect? Clip = null
);

/// <summary>One corner of a UI triangle, in the canvas's own space. The colour is as authored, not linear.</summary>
public struct UiVertex
{
    public Vector3 Position;
    public Color32 Color;
    public Vector4 Uv0;
    public Vector4 Uv1;
    public Vector4 Uv2;
    public Vector4 Uv3;
    public Vector3 Normal;
    public Vector4 Tangent;
}

/// <summary>Where a canvas shows.</summary>
public enum UiPlace
{
    /// <summary>
    /// Over everything that cameras drew. A unit of the world is a pixel, from the lower left corner.
    /// </summary>
    Overlay,

    /// <summary>
    /// In the scene, for <see cref="UiDrawing.Camera"/> alone, or for every camera that sees the layer.
    /// </summary>
    Scene,
}

/// <summary>
/// All that one canvas shows. The toolkit fills it, tells what changed, and hangs it into
/// <see cref="GraphicsWorld.Canvases"/>; an unchanged canvas costs no upload. A nested canvas with an order of its own
/// has its own drawing.
/// </summary>
public sealed class UiDrawing
{
    /// <summary>May be longer than what is in use.</summary>
    public UiVertex[] Vertices = [];
    public int VertexCount;
    public int[] Indices = [];
    public int IndexCount;

    /// <summary>Drawn in this order.</summary>
    public readonly List<UiBatch> Batches = [];

    public UiPlace Place;
    public Camera? Camera;
    public Matrix4x4 ToWorld = Matrix4x4.Identity;
    public int Layer = 5;
    public int SortingLayer;

    /// <summary>Overlays of higher order lie above; equal ones keep the order in which they were hung in.</summary>
    public int SortingOrder;

    /// <summary>Vertices and indices are new as a whole.</summary>
    public void Changed()
    {
        DirtyFrom = 0;
        DirtyTo = int.MaxValue;
        IndicesAreOld = true;
    }

    /// <summary>Only these vertices differ; their number and the indices stayed.</summary>
    public void Changed(int firstVertex, int count) =>
        (DirtyFrom, DirtyTo) = (Math.Min(DirtyFrom, firstVertex), Math.Max(DirtyTo, firstVertex + count));

    internal int DirtyFrom;
    internal int DirtyTo = int.MaxValue;
    internal bool IndicesAreOld = true;
    internal GpuCopy? OnGpu;
}

/// <summary>
/// How a draw meets the stencil. Values compare as (reference &amp; read mask) against (stored &amp; read mask).
/// </summary>
public readonly record struct StencilState(
    int Reference,
    Comparison Compare = Comparison.Always,
    StencilAction Pass = StencilAction.Keep,
    int ReadMask = 255,
    int WriteMask = 255,
    StencilAction Fail = StencilAction.Keep,
    StencilAction DepthFail = StencilAction.Keep
);

public enum Comparison
{
    Disabled,
    Never,
    Less,
    Equal,
    LessEqual,
    Greater,
    NotEqual,
    GreaterEqual,
    Always,
}

public enum StencilAction
{
    Keep,
    Zero,
    Replace,
    IncreaseClamped,
    DecreaseClamped,
    Invert,
    IncreaseWrapped,
    DecreaseWrapped,
}
