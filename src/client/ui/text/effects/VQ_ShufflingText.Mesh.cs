/*
 * Turns the laid-out filtered text into the mesh that is drawn. OnPopulateMesh runs the layout,
 * then OnPopulateVertsPosition converts the vertices to local units, lets PlaceImages collapse the
 * image slots, and takes each remaining quad through transform, gradient and effect. A quad is
 * four consecutive vertices in the order top left, top right, bottom right, bottom left, and the
 * steps rely on that order. Shadows and plain outlines are extra quads, while the MATERIAL effect
 * passes its inputs to a shader in the tangent and the spare UV channels.
 */
using System.Runtime.InteropServices;
using Stage.Graphics;
using Stage.UI;

namespace VQ.UI;

// Builds the mesh: the transform, gradient and effect of each glyph.
public partial class VQ_ShufflingText
{
    private const string OutlineShader = "UI/TextOutline";
    /// <summary>
    /// Equals the length of the diagonal offsets, √(1 + 1), so the axis offsets of OUTLINE8 reach
    /// as far out as the diagonal ones.
    /// </summary>
    private const float Sqrt2 = 1.414214f;

    /// <summary>
    /// The offsets of a glyph's effect copies, in multiples of the effect distance. Each effect uses a prefix.
    /// </summary>
    private static readonly Vector2[] EffectOffsets =
    [
        new(1f, 1f),
        new(1f, -1f),
        new(-1f, -1f),
        new(-1f, 1f),
        new(0f, Sqrt2),
        new(0f, -Sqrt2),
        new(Sqrt2, 0f),
        new(-Sqrt2, 0f),
    ];

    /// <summary>
    /// One material can serve texts with different outlines, because GrowForOutline writes colour
    /// and width into the vertices.
    /// </summary>
    [PerHost]
    private static SceneMaterial? outlineMaterial;

    /// <summary>The generator's vertices in local units. The list is reused between rebuilds.</summary>
    private readonly List<UiVertex> localVertices = [];

    /// <summary>
    /// The material that draws the <see cref="TextEffectType.MATERIAL"/> effect, unless one is assigned.
    /// </summary>
    private SceneMaterial? BuiltInOutline
    {
        get
        {
            if (m_EffectType != TextEffectType.MATERIAL || Material != DefaultMaterial)
                return null;
            // A failed shader lookup leaves the field null, so the next read tries again.
            if (outlineMaterial == null && Shader.Find(OutlineShader) is var shader && shader != null)
                outlineMaterial = new(shader);
            return outlineMaterial;
        }
    }

    public override SceneMaterial? Material
    {
        get => base.Material;
        set
        {
            base.Material = value;
            if (m_EffectType == TextEffectType.MATERIAL)
                SetVerticesDirty(); // only the built-in outline needs larger quads
        }
    }

    /// <summary>
    /// The outline is swapped in before the base method runs, so the base method's changes apply to
    /// it as well.
    /// </summary>
    public override SceneMaterial? GetModifiedMaterial(SceneMaterial? baseMaterial) =>
        base.GetModifiedMaterial(BuiltInOutline is var outline && outline != null ? outline : baseMaterial);

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (Font == null)
            return;
        // PlaceImages finds its slots by index into m_FilterText, so the layout must come from
        // that string and not from TextValue.
        Generate(m_FilterText, GetGenerationSettings(RectNode!.Rect.Size));
        OnPopulateVertsPosition(mesh);
    }

    protected virtual void OnPopulateVertsPosition(UiMesh mesh)
    {
        mesh.Clear();
        Span<UiVertex> vertices = ToLocalUnits(CachedTextGenerator.Vertices);
        // Must come before the extent and the glyph count: a collapsed slot is empty, so an image
        // neither stretches the gradient nor uses up an entry of charOffests.
        PlaceImages(vertices);
        (float bottom, float top) = VerticalExtent(vertices);
        bool hasBuiltInOutline = BuiltInOutline != null;
        for (int first = 0, glyph = 0; first < vertices.Length; first += 4)
        {
            Span<UiVertex> quad = vertices.Slice(first, 4);
            if (IsEmpty(quad))
                continue;
            // The index advances only on quads that are not empty, so in "a b" the b has index 1.
            // Past the end of the list the lookup gives null and the glyph keeps its place.
            if (charOffests?.ElementAtOrDefault(glyph++) is { } offset)
                Transform(quad, offset);
            if (m_EnabledGradient)
                ApplyGradient(quad, bottom, top);
            // Must precede GrowForOutline, which moves the UVs beyond the glyph's own rectangle.
            if (m_EffectType == TextEffectType.MATERIAL)
                StoreUvRectangle(quad);
            if (hasBuiltInOutline)
                GrowForOutline(quad);
            // The copies are added first so that the glyph is drawn over them.
            AddEffectCopies(mesh, quad);
            mesh.AddQuad(quad);
        }
    }

    /// <summary>Copies the generated vertices, except the last four, which are never drawn.</summary>
    private Span<UiVertex> ToLocalUnits(ReadOnlySpan<UiVertex> generated)
    {
        float unit = 1f / PixelsPerUnit;
        Vector2 origin = generated[0].Position * unit;
        // One shift, taken from the first vertex, serves the whole text, so the distances between
        // glyphs do not change.
        Vector3 rounding = PixelAdjustPoint(origin) - origin;
        localVertices.Clear();
        foreach (UiVertex vertex in generated[..^4])
            localVertices.Add(vertex with { Position = vertex.Position * unit + rounding });
        // The span is a view of the list, so later steps edit the list in place; it must not be
        // resized meanwhile.
        return CollectionsMarshal.AsSpan(localVertices);
    }

    private static bool IsEmpty(ReadOnlySpan<UiVertex> quad) => quad[0].Position == quad[1].Position;

    private static (float Bottom, float Top) VerticalExtent(ReadOnlySpan<UiVertex> vertices)
    {
        // Without any glyph these start values are returned, but then the caller has no quad to
        // colour.
        float bottom = float.MaxValue;
        float top = float.MinValue;
        for (int first = 0; first < vertices.Length; first += 4)
        {
            if (IsEmpty(vertices[first..]))
                continue;
            top = MathF.Max(top, vertices[first].Position.Y);
            bottom = MathF.Min(bottom, vertices[first + 2].Position.Y);
        }
        return (bottom, top);
    }

    private static void Transform(Span<UiVertex> quad, CharOffest offset)
    {
        Vector2 centre = (quad[0].Position + quad[2].Position) / 2f;
        (float sin, float cos) = MathF.SinCos(offset.rotation);
        foreach (ref UiVertex corner in quad)
        {
            // Scale comes before rotation, so it follows the glyph's own axes: (1, 0) from the
            // centre with scale (2, 1) and a quarter turn ends at (0, 2).
            Vector2 scaled = ((Vector2)corner.Position - centre) * offset.scale;
            Vector2 rotated = new(cos * scaled.X - sin * scaled.Y, sin * scaled.X + cos * scaled.Y);
            corner.Position = centre + rotated + offset.position;
        }
    }

    private void ApplyGradient(Span<UiVertex> quad, float bottom, float top)
    {
        // Both colours are computed before any corner is written, because WithGlyphAlpha reads the
        // alpha of quad[0].
        Color32 low = WithGlyphAlpha(m_GradientColor, quad);
        Color32 high = WithGlyphAlpha(Color, quad);
        quad[0].Color = quad[1].Color = Color.Lerp(low, high, Maths.InverseLerp(bottom, top, quad[0].Position.Y));
        quad[2].Color = quad[3].Color = Color.Lerp(low, high, Maths.InverseLerp(bottom, top, quad[2].Position.Y));
    }

    private Color32 WithGlyphAlpha(Color32 color, ReadOnlySpan<UiVertex> quad) =>
        m_UseGraphicAlpha ? color with { A = (byte)(color.A * quad[0].Color.A / 255) } : color;

    private static void StoreUvRectangle(Span<UiVertex> quad)
    {
        (Vector4 left, Vector4 right) =
            quad[0].Uv0.X <= quad[2].Uv0.X ? (quad[0].Uv0, quad[2].Uv0) : (quad[2].Uv0, quad[0].Uv0);
        foreach (ref UiVertex corner in quad)
            corner.Tangent = new(left.X, left.Y, right.X, right.Y);
    }

    /// <summary>
    /// Enlarges the quad by the outline's width, and passes the outline's colour and width to the shader.
    /// </summary>
    private void GrowForOutline(Span<UiVertex> quad)
    {
        Vector2 uvSize = new(quad[1].Uv0.X - quad[0].Uv0.X, quad[0].Uv0.Y - quad[3].Uv0.Y);
        // Also keeps the divisions below from dividing by zero.
        if (uvSize.X <= 0f || uvSize.Y <= 0f)
            return;
        Vector2 uvWidth =
            new Vector2(MathF.Abs(m_EffectDistance.X), MathF.Abs(m_EffectDistance.Y))
            * (PixelsPerUnit / Font.Texture.Width);
        // Converts the UV width back to a length along the glyph's edge, so growth follows its
        // rotation and scale. With a distance of 2, one pixel per unit and a 512 wide texture, a
        // 20 unit glyph spanning 20/512 grows by 20 * (2/512) / (20/512) = 2 on each side.
        Vector3 right = (quad[1].Position - quad[0].Position) * (uvWidth.X / uvSize.X);
        Vector3 up = (quad[0].Position - quad[3].Position) * (uvWidth.Y / uvSize.Y);
        for (int i = 0; i < 4; i++)
        {
            float x = i is 1 or 2 ? 1f : -1f;
            float y = i < 2 ? 1f : -1f;
            quad[i].Position += right * x + up * y;
            quad[i].Uv0 += new Vector4(uvWidth.X * x, uvWidth.Y * y, 0f, 0f);
            quad[i].Uv1 = (Color)m_EffectColor;
            quad[i].Uv2 = new(uvWidth.X, uvWidth.Y, 0f, 0f);
        }
    }

    private void AddEffectCopies(UiMesh mesh, ReadOnlySpan<UiVertex> quad)
    {
        // SHADOW takes only the offset (1, 1), so the default distance (1, -1) puts it one unit
        // right and one unit down.
        int copies = m_EffectType switch
        {
            TextEffectType.SHADOW => 1,
            TextEffectType.OUTLINE4 => 4,
            TextEffectType.OUTLINE8 => 8,
            _ => 0,
        };
        Color32 color = WithGlyphAlpha(m_EffectColor, quad);
        foreach (Vector2 offset in EffectOffsets.AsSpan(0, copies))
        {
            mesh.AddQuad(quad);
            // Edits the quad just appended, so the source quad stays unchanged for the next copy.
            foreach (ref UiVertex corner in mesh.Vertices[^4..])
            {
                corner.Position += (Vector3)(offset * m_EffectDistance);
                corner.Color = color;
            }
        }
    }
}
