using Stage.Graphics;

namespace Stage.UI;

/// <summary>What one graphic hands to its canvas: triangles in its own space, one material, one texture.</summary>
public sealed class UiRenderer
{
    internal UiVertex[] Vertices = [];
    internal int[] Indices = [];
    internal int VertexCount;
    internal int IndexCount;

    /// <summary>Around all triangles.</summary>
    public Rect Bounds { get; private set; }

    /// <summary>Grows with each change of triangles or tint, so that the canvas copies them again.</summary>
    internal int Version;

    /// <summary>Grows when the graphic may have to go into another batch.</summary>
    internal int BatchVersion;

    /// <summary>The triangles were made for whole pixels of the screen, and are moved onto the nearest ones.</summary>
    internal bool KeepsToPixels;
    private bool cull;
    private Color tint = Color.White;
    private Rect? clip;

    public SceneMaterial? Material { get; private set; }
    public Texture? Texture { get; private set; }

    /// <summary>Nothing is drawn, but the triangles stay.</summary>
    public bool Cull
    {
        get => cull;
        set
        {
            if (cull == value)
                return;
            cull = value;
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

    /// <summary>Only what lies inside this rectangle of the root canvas shows.</summary>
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
