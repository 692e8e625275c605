/*
 * Builds a filled polygon as a fan of triangles around m_Center, at corner distances scaled by
 * m_EdgeWeights. SetPolygon replaces the weights and marks the graphic dirty, and OnPopulateMesh
 * then rebuilds the mesh from them. Assigning m_EdgeWeights or m_Center directly marks nothing
 * dirty.
 */
using Stage.UI;

/// <summary>
/// A radar chart with one corner per weight, counter-clockwise from the top. With fewer than three weights it fills its
/// rectangle.
/// </summary>
public class PolygonImage : MaskableGraphic
{
    [Authored]
    private Texture? m_Texture = null;

    public List<float>? m_EdgeWeights { get; set; } = [1f, 1f, 1f, 1f, 1f];
    public Vector3 m_Center { get; set; }

    [NotAuthored]
    public Texture? texture
    {
        get => m_Texture;
        set
        {
            if (m_Texture == value)
                return;
            m_Texture = value;
            SetVerticesDirty();
            SetMaterialDirty();
        }
    }

    /// <summary>The texture that is drawn: plain white if there is none.</summary>
    public Texture mainTexture => MainTexture is var shown && shown != null ? shown : Texture2D.White;
    public override Texture? MainTexture =>
        m_Texture != null ? m_Texture
        : Material != null ? Material.MainTexture
        : null;

    public void SetPolygon(float[]? polygonWeights)
    {
        // A null array keeps the present shape, while an empty one brings back the plain
        // rectangle.
        if (polygonWeights is null || m_EdgeWeights is null)
            return;
        m_EdgeWeights.Clear();
        m_EdgeWeights.AddRange(polygonWeights);
        SetAllDirty();
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (m_EdgeWeights is not { Count: > 2 } weights)
        {
            base.OnPopulateMesh(mesh);
            return;
        }
        Rect rect = RectNode!.Rect;
        // A weight of 1 reaches this far: 50 in a 200 by 100 rectangle.
        float radius = MathF.Min(rect.Width, rect.Height) / 2f;
        for (int i = 0; i < weights.Count; i++)
        {
            // Triangles share no vertices, because a corner has UV (1, 0) in its own triangle and
            // (0, 1) in the previous one.
            int first = mesh.VertexCount;
            mesh.AddVertex(m_Center, Color, Vector2.Zero);
            // The modulo closes the ring: with five weights, the last triangle joins corners 4 and
            // 0.
            mesh.AddVertex(Corner((i + 1) % weights.Count), Color, new(0f, 1f));
            mesh.AddVertex(Corner(i), Color, new(1f, 0f));
            mesh.AddTriangle(first, first + 1, first + 2);
        }

        // With five weights, corner 0 is at 90 degrees and corner 1 at 162, around the local
        // origin.
        Vector3 Corner(int i)
        {
            (float sin, float cos) = MathF.SinCos((i * 360f / weights.Count + 90f) * Maths.DegToRad);
            return new(radius * weights[i] * cos, radius * weights[i] * sin, 0f);
        }
    }
}
