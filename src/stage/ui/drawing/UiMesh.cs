/*
 * Collects vertices and triangle indices in two growing arrays, from which UiRenderer.SetMesh
 * copies them. The Add methods append at the end, and those that take whole shapes add their
 * vertices first and then the indices that refer to them. GetStream expands the indexed mesh to a
 * plain triangle list, and SetStream or AddStream turns such a list back into a mesh, without
 * sharing vertices again.
 */
using Stage.Graphics;

namespace Stage.UI;

/// <summary>
/// A builder for the mesh of one graphic. A quad has four consecutive vertices, drawn as 0, 1, 2, 2, 3, 0.
/// </summary>
public sealed class UiMesh
{
    private UiVertex[] vertices = new UiVertex[4];
    private int[] indices = new int[6];

    /// <summary>A white vertex at the origin that faces the viewer.</summary>
    public static readonly UiVertex DefaultVertex = new()
    {
        Color = new(255, 255, 255, 255),
        Normal = new(0, 0, -1),
        Tangent = new(1, 0, 0, -1),
    };

    public int VertexCount { get; private set; }
    public int IndexCount { get; private set; }
    /// <summary>
    /// The span covers the used part of the current array. A later AddVertex may move the vertices
    /// to a larger array, so writes through a span taken earlier would be lost.
    /// </summary>
    public Span<UiVertex> Vertices => vertices.AsSpan(0, VertexCount);
    public ReadOnlySpan<int> Indices => indices.AsSpan(0, IndexCount);

    /// <summary>
    /// Only the counts are reset, so the arrays keep their capacity for the next build.
    /// </summary>
    public void Clear() => VertexCount = IndexCount = 0;

    public UiVertex GetVertex(int index) => Vertices[index];

    public void SetVertex(int index, UiVertex vertex) => Vertices[index] = vertex;

    public void AddVertex(in UiVertex vertex)
    {
        if (VertexCount == vertices.Length)
            Array.Resize(ref vertices, VertexCount * 2);
        vertices[VertexCount++] = vertex;
    }

    public void AddVertex(Vector3 position, Color32 color, Vector2 uv)
    {
        UiVertex vertex = DefaultVertex;
        vertex.Position = position;
        vertex.Color = color;
        vertex.Uv0 = new(uv.X, uv.Y, 0, 0);
        AddVertex(vertex);
    }

    public void AddTriangle(int a, int b, int c)
    {
        // Doubling is enough: the length starts at 6 and the count grows by 3, so there is always
        // room for another triangle.
        if (IndexCount + 3 > indices.Length)
            Array.Resize(ref indices, indices.Length * 2);
        indices[IndexCount++] = a;
        indices[IndexCount++] = b;
        indices[IndexCount++] = c;
    }

    public void AddQuad(ReadOnlySpan<UiVertex> corners)
    {
        // The slice throws before anything is added if there are fewer than four corners, and
        // ignores those after the fourth.
        foreach (ref readonly UiVertex corner in corners[..4])
            AddVertex(corner);
        AddQuadIndices(VertexCount - 4);
    }

    /// <summary>Adds a quad whose vertices run clockwise from the lower left.</summary>
    public void AddQuad(Vector2 min, Vector2 max, Color32 color, Vector2 uvMin, Vector2 uvMax)
    {
        AddVertex(min, color, uvMin);
        AddVertex(new Vector2(min.X, max.Y), color, new(uvMin.X, uvMax.Y));
        AddVertex(max, color, uvMax);
        AddVertex(new Vector2(max.X, min.Y), color, new(uvMax.X, uvMin.Y));
        AddQuadIndices(VertexCount - 4);
    }

    /// <summary>Adds vertices with the triangles between them.</summary>
    public void AddTriangles(ReadOnlySpan<UiVertex> corners, ReadOnlySpan<int> triangles)
    {
        // The given indices count from the first of the new corners. With 4 vertices present,
        // triangle 0, 1, 2 is stored as 4, 5, 6.
        int first = VertexCount;
        foreach (ref readonly UiVertex corner in corners)
            AddVertex(corner);
        for (int i = 0; i + 2 < triangles.Length; i += 3)
            AddTriangle(first + triangles[i], first + triangles[i + 1], first + triangles[i + 2]);
    }

    private void AddQuadIndices(int first)
    {
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first + 2, first + 3, first);
    }

    /// <summary>Copies the mesh as a non-indexed triangle list, with six vertices per quad.</summary>
    public void GetStream(List<UiVertex> into)
    {
        into.Clear();
        foreach (int index in Indices)
            into.Add(vertices[index]);
    }

    /// <summary>Replaces everything with triangles of three vertices each.</summary>
    public void SetStream(List<UiVertex> stream)
    {
        Clear();
        AddStream(stream);
    }

    public void AddStream(List<UiVertex> stream)
    {
        // One or two vertices left over at the end are dropped.
        for (int i = 0; i + 2 < stream.Count; i += 3)
        {
            int first = VertexCount;
            for (int j = 0; j < 3; j++)
                AddVertex(stream[i + j]);
            AddTriangle(first, first + 1, first + 2);
        }
    }
}
