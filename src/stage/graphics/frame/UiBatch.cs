namespace Stage.Graphics;

/// <summary>A range of a canvas's triangles that is drawn in one draw call.</summary>
/// <param name="FirstIndex">The start of the range in <see cref="UiDrawing.Indices"/>.</param>
/// <param name="Material">
/// Null means the standard UI material. Masks pass a variant with <see cref="SceneMaterial.Stencil"/> set.
/// </param>
/// <param name="Texture">Shaders see it as "_MainTex". Null means white.</param>
/// <param name="Clip">A clip rectangle in the canvas's local space.</param>
public readonly record struct UiBatch(
    int FirstIndex,
    int IndexCount,
    SceneMaterial? Material,
    Texture? Texture,
    Rect? Clip = null
);

/// <summary>A UI vertex in the canvas's local space. The colour is sRGB, not linear.</summary>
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

/// <summary>Where a canvas is drawn.</summary>
public enum UiPlace
{
    /// <summary>On top of all cameras. One world unit is one pixel, measured from the lower left corner.</summary>
    Overlay,

    /// <summary>
    /// In the scene, for <see cref="UiDrawing.Camera"/> alone, or for every camera that sees the layer.
    /// </summary>
    Scene,
}

/// <summary>
/// The geometry of one canvas. The UI toolkit fills it, marks what changed, and adds it to
/// <see cref="GraphicsWorld.Canvases"/>; an unchanged canvas is not uploaded again. A nested canvas that overrides
/// sorting has its own drawing.
/// </summary>
public sealed class UiDrawing
{
    /// <summary>The array may be longer than <see cref="VertexCount"/>.</summary>
    public UiVertex[] Vertices = [];
    public int VertexCount;
    public int[] Indices = [];
    public int IndexCount;

    /// <summary>The batches in drawing order.</summary>
    public readonly List<UiBatch> Batches = [];

    public UiPlace Place;
    public Camera? Camera;
    public Matrix4x4 ToWorld = Matrix4x4.Identity;
    public int Layer = 5;
    public int SortingLayer;

    /// <summary>
    /// Overlays with a higher order are drawn on top; equal ones keep the order in which they were added.
    /// </summary>
    public int SortingOrder;

    /// <summary>Marks all vertices and indices for upload.</summary>
    public void Changed()
    {
        DirtyFrom = 0;
        DirtyTo = int.MaxValue;
        IndicesAreOld = true;
    }

    /// <summary>Marks a range of vertices for upload. The vertex count and the indices must be unchanged.</summary>
    public void Changed(int firstVertex, int count) =>
        (DirtyFrom, DirtyTo) = (Math.Min(DirtyFrom, firstVertex), Math.Max(DirtyTo, firstVertex + count));

    internal int DirtyFrom;
    internal int DirtyTo = int.MaxValue;
    internal bool IndicesAreOld = true;
    internal GpuCopy? OnGpu;
}
