using Stage.Graphics;

namespace Stage.UI;

/// <summary>The render data of one graphic: a mesh in local space, a material and a texture.</summary>
public sealed class UiRenderer
{
    internal UiVertex[] Vertices = [];
    internal int[] Indices = [];
    internal int VertexCount;
    internal int IndexCount;

    /// <summary>Where its triangles begin in the index buffer of its canvas, while it is shown.</summary>
    internal int FirstIndexInCanvas;

    /// <summary>The local bounds of the mesh.</summary>
    public Rect Bounds { get; private set; }

    /// <summary>Incremented when the mesh or tint changes, so that the canvas copies the vertices again.</summary>
    internal int Version;

    /// <summary>Incremented when the graphic may need a different batch.</summary>
    internal int BatchVersion;

    /// <summary>Whether the mesh was built for whole screen pixels and must be snapped to them.</summary>
    internal bool SnapsToPixels;

    /// <summary>Whether the mesh depends on the graphic's scale, and is built again once that has stopped changing.</summary>
    internal bool DependsOnScale;
    private bool cull;
    private Color tint = Color.White;
    private Rect? clip;

    public SceneMaterial? Material { get; private set; }
    public Texture? Texture { get; private set; }

    /// <summary>Hides the graphic but keeps its mesh.</summary>
    public bool Cull
    {
        get => cull || IsOutsideMask;
        set
        {
            if (cull == value)
                return;
            cull = value;
            BatchVersion++;
        }
    }

    /// <summary>
    /// Culling by a rectangle mask. It is separate, so that a mask never reveals what code has hidden.
    /// </summary>
    internal bool IsOutsideMask
    {
        get;
        set
        {
            field = value;
            BatchVersion++;
        }
    }

    /// <summary>Multiplies the colours of the vertices.</summary>
    public Color Tint
    {
        get => tint;
        set
        {
            if (tint == value)
                return;
            tint = value;
            Version++;
        }
    }

    /// <summary>The clip rectangle in canvas space, or null for no clipping.</summary>
    public Rect? Clip
    {
        get => clip;
        set
        {
            if (clip == value)
                return;
            clip = value;
            BatchVersion++;
        }
    }

    public void SetMaterial(SceneMaterial? material, Texture? texture)
    {
        if (ReferenceEquals(Material, material) && ReferenceEquals(Texture, texture))
            return;
        (Material, Texture) = (material, texture);
        BatchVersion++;
    }

    public void SetMesh(UiMesh mesh)
    {
        ReadOnlySpan<int> indices = mesh.Indices;
        if (!indices.SequenceEqual(Indices.AsSpan(0, IndexCount)))
        {
            if (Indices.Length < indices.Length)
                Indices = new int[indices.Length];
            indices.CopyTo(Indices);
            IndexCount = indices.Length;
            BatchVersion++;
        }
        Span<UiVertex> vertices = mesh.Vertices;
        if (Vertices.Length < vertices.Length)
            Vertices = new UiVertex[vertices.Length];
        vertices.CopyTo(Vertices);
        VertexCount = vertices.Length;
        Vector2 min = default;
        Vector2 max = default;
        for (int i = 0; i < vertices.Length; i++)
        {
            Vector2 at = vertices[i].Position;
            (min, max) = i == 0 ? (at, at) : (Vector2.Min(min, at), Vector2.Max(max, at));
        }
        Bounds = Rect.MinMax(min.X, min.Y, max.X, max.Y);
        Version++;
    }

    public void Clear() => SetMesh(Empty);

    [PerProcess]
    private static readonly UiMesh Empty = new();
}
