namespace OrxPostProcess;

/// <summary>A lens flare's sprites and their atlas. All sources that use it share one mesh.</summary>
public sealed class FlareDef : DataAsset
{
    /// <summary>By layout and then by image: width, height, and the offset from the atlas's top left corner.</summary>
    private static readonly Vector4[][] UVTransforms =
    [
        [new(1, 0.5f, 0, 0), .. Grid(2, new(0, 0.5f, 1, 0.5f), rows: 2)],
        [
            new(1, 0.5f, 0, 0),
            .. Grid(1, new(0, 0.5f, 0.5f, 0.5f), rows: 2),
            .. Grid(2, new(0.5f, 0.5f, 0.5f, 0.5f), rows: 4),
        ],
        .. Enumerable.Range(1, 4).Select(side => Grid(side, new(0, 0, 1, 1), rows: side)),
    ];

    public Texture2D? m_FlareTexture;
    public TextureLayout m_TextureLayout;

    /// <summary>
    /// They are read when the mesh is first needed, and again after <see cref="m_ModifyCounter"/> has changed.
    /// </summary>
    public FlareElement[]? m_Elements;

    /// <summary>Content may set it, but it has no effect.</summary>
    public bool m_UseFog;

    /// <summary>Whoever edits the elements or the layout changes this number, to have the mesh rebuilt.</summary>
    public int m_ModifyCounter;

    private Mesh? m_Mesh;
    private int m_LastModifyCounter;

    public int ModifyCounter => m_ModifyCounter;

    /// <summary>Returns the whole atlas if the layout has no such image.</summary>
    public static Vector4 UVTransformByImageIdx(TextureLayout layout, int imgIdx) =>
        UVTransforms.ElementAtOrDefault((int)layout) is { } images && (uint)imgIdx < images.Length
            ? images[imgIdx]
            : OrxPostProcessUtil.WholeScreen;

    public Vector4 GetUVTransform(int imgIdx) => UVTransformByImageIdx(m_TextureLayout, imgIdx);

    /// <summary>Returns null if there are no elements.</summary>
    public Mesh? CreateOrGetMesh()
    {
        if (m_Elements is not { Length: > 0 })
            return m_Mesh = null;
        if (m_Mesh == null)
            m_Mesh = new() { Name = "Lens Flare Mesh" };
        else if (m_LastModifyCounter == m_ModifyCounter)
            return m_Mesh;
        m_LastModifyCounter = m_ModifyCounter;
        FillMeshData(m_Mesh, m_Elements);
        return m_Mesh;
    }

    /// <summary>The area that all elements cover together, in clip space.</summary>
    public float CalculateAllMeshAreas() => m_Elements?.Sum(element => MathF.Pow(element.m_Size / 32f, 2f)) ?? 0f;

    private void FillMeshData(Mesh mesh, FlareElement[] elements)
    {
        List<Vector3> vertices = [];
        List<Vector4> uvs = [];
        List<Vector4> colors = [];
        List<int> indices = [];
        foreach (FlareElement element in elements)
        {
            int first = vertices.Count;
            indices.AddRange(first, first + 1, first + 2, first + 2, first + 1, first + 3);
            Vector4 image = GetUVTransform(element.m_ImageIndex);
            float half = element.m_Size / 64f;
            for (int x = 0; x <= 1; x++)
            for (int y = 0; y <= 1; y++)
            {
                // The corner's y runs down the image. The shader turns it over.
                vertices.Add(new((x * 2 - 1) * half, (y * 2 - 1) * half, 1f - element.m_Position));
                uvs.Add(
                    new(
                        image.Z + x * image.X,
                        1f - image.W - y * image.Y,
                        element.m_Rotate ? 1 : 0,
                        element.m_Zoom ? 1 : 0
                    )
                );
                colors.Add(element.m_Color.Linear.WithAlpha(element.m_Fade ? 1 : 0));
            }
        }
        mesh.Clear();
        mesh.Vertices = [.. vertices];
        mesh.Uv = [.. uvs];
        mesh.Uv2 = [.. colors];
        mesh.Triangles = [.. indices];
    }

    private static Vector4[] Grid(int columns, Rect area, int rows)
    {
        float width = area.Width / columns;
        float height = area.Height / rows;
        return
        [
            .. Enumerable
                .Range(0, columns * rows)
                .Select(i => new Vector4(width, height, area.X + i % columns * width, area.Y + i / columns * height)),
        ];
    }
}
