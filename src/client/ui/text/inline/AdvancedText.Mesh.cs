using Stage.Graphics;
using Stage.UI;

namespace VQ.UI;

// Finds the sprites and links in the generated mesh.
public partial class AdvancedText
{
    /// <summary>The height of an underline's quad, as a fraction of the font size.</summary>
    private const float UnderlineHeight = 0.2f;

    /// <summary>The ids of the assets for which the manager holds sprites of this text.</summary>
    private readonly List<int> _lastRenderIndexs = [];

    // The manager would otherwise keep drawing the old sprites of a text that is outside its mask.
    protected override bool RebuildsWhileCulled => _spriteInfo.Count > 0 || _lastRenderIndexs.Count > 0;

    public override TextSettings GetGenerationSettings(Vector2 extents) =>
        base.GetGenerationSettings(extents) with
        {
            Layout = TextLayout.Compact,
        };

    protected override void UpdateGeometry()
    {
        // The mesh stays empty if there is no font or the rectangle has a negative size.
        foreach (SpriteTagInfo sprite in _spriteInfo)
            Array.Clear(sprite.Pos);
        foreach (HrefInfo link in _listHrefInfos)
            link.Boxes.Clear();
        base.UpdateGeometry();
        UpdateDrawSprite(IsActive());
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (Font == null)
            return;
        base.OnPopulateMesh(mesh);
        CropToRectangle(mesh.Vertices);
        DealSpriteTagInfo(mesh);
        foreach (HrefInfo link in _listHrefInfos)
            DealHrefInfo(link, mesh);
        if (IsAddLine && _listHrefInfos.Count > 0)
            AddUnderlines(mesh);
    }

    /// <summary>
    /// Crops quads on each axis on which the text must not overflow. Layout alone does not guarantee that: the first
    /// line is always shown, and other players can make it any size with tags.
    /// </summary>
    private void CropToRectangle(Span<UiVertex> vertices)
    {
        Rect rect = RectNode!.Rect;
        bool cropsX = HorizontalOverflow == HorizontalWrap.Wrap && rect.Width > 0f;
        bool cropsY = VerticalOverflow == VerticalWrap.Truncate && rect.Height > 0f;
        for (int i = 0; i < vertices.Length; i += 4)
        {
            if (cropsX)
                Crop(vertices.Slice(i, 4), 0, rect.XMin, rect.XMax);
            if (cropsY)
                Crop(vertices.Slice(i, 4), 1, rect.YMin, rect.YMax);
        }
    }

    private static void Crop(Span<UiVertex> quad, int axis, float min, float max)
    {
        float length = quad[2].Position[axis] - quad[0].Position[axis];
        float uvPerUnit = length == 0f ? 0f : (quad[2].Uv0[axis] - quad[0].Uv0[axis]) / length;
        foreach (ref UiVertex corner in quad)
        {
            float cropped = Math.Clamp(corner.Position[axis], min, max);
            corner.Uv0[axis] += (cropped - corner.Position[axis]) * uvPerUnit;
            corner.Position[axis] = cropped;
        }
    }

    /// <summary>Records where each sprite's placeholder is, and collapses the placeholder.</summary>
    private void DealSpriteTagInfo(UiMesh mesh)
    {
        foreach (SpriteTagInfo sprite in _spriteInfo)
        {
            int first = CachedTextGenerator.PlaceholderOf(sprite.Index);
            if (first < 0)
                continue;
            Span<UiVertex> placeholder = mesh.Vertices.Slice(first, 4);
            for (int corner = 0; corner < 4; corner++)
                sprite.Pos[corner] = placeholder[corner].Position;
            placeholder.Fill(placeholder[3]);
        }
    }

    /// <summary>Finds a link's vertices, and measures one box around its glyphs on each line.</summary>
    private void DealHrefInfo(HrefInfo link, UiMesh mesh)
    {
        TextGenerator layout = CachedTextGenerator;
        link.StartIndex = layout.FirstVertexOf(link.Index);
        link.EndIndex = layout.FirstVertexOf(link.Index + link.Name.Length);
        int from = link.StartIndex;
        for (int next = 1; from < link.EndIndex; next++)
        {
            int lineEnd =
                next < layout.Lines.Length ? layout.FirstVertexOf(layout.Lines[next].FirstCharacter) : link.EndIndex;
            int to = Math.Clamp(lineEnd, from, link.EndIndex);
            if (BoundsOfGlyphs(mesh.Vertices[from..to]) is { } box)
                link.Boxes.Add(box);
            from = to;
        }
    }

    /// <summary>Returns the bounds of the quads that have an area, or null if none has.</summary>
    private static Rect? BoundsOfGlyphs(ReadOnlySpan<UiVertex> quads)
    {
        Vector2 min = Vector2.One * float.MaxValue;
        Vector2 max = -min;
        for (int i = 0; i < quads.Length; i += 4)
        {
            Vector2 bottomLeft = quads[i + 3].Position;
            Vector2 topRight = quads[i + 1].Position;
            if (bottomLeft.X < topRight.X && bottomLeft.Y < topRight.Y)
                (min, max) = (Vector2.Min(min, bottomLeft), Vector2.Max(max, topRight));
        }
        return min.X < max.X ? new Rect(min, max - min) : null;
    }

    /// <summary>Stretches the font's underscore glyph along the bottom of each link box.</summary>
    private void AddUnderlines(UiMesh mesh)
    {
        TextGenerator generator = Pool<TextGenerator>.Get();
        generator.Generate("_", GetGenerationSettings(RectNode!.Rect.Size));
        Span<UiVertex> quad = stackalloc UiVertex[4];
        generator.Vertices[..4].CopyTo(quad);
        Pool<TextGenerator>.Release(generator);

        // Only the middle column is stretched, because the glyph's transparent padding would fade the line's ends.
        float middle = (quad[0].Uv0.X + quad[1].Uv0.X) / 2f;
        foreach (ref UiVertex corner in quad)
        {
            corner.Uv0.X = middle;
            corner.Color = new(0, 0, 0, 255);
        }
        int first = mesh.VertexCount;
        foreach (HrefInfo link in _listHrefInfos)
        foreach (Rect box in link.Boxes)
        {
            float top = box.Y + UnderlineHeight * FontSize;
            quad[0].Position = new(box.X, top, 0f);
            quad[1].Position = new(box.XMax, top, 0f);
            quad[2].Position = new(box.XMax, box.Y, 0f);
            quad[3].Position = new(box.X, box.Y, 0f);
            mesh.AddQuad(quad);
        }
        CropToRectangle(mesh.Vertices[first..]);
    }

    /// <summary>
    /// Reports the sprites to the manager by asset, and withdraws the assets that are no longer used.
    /// </summary>
    private void UpdateDrawSprite(bool visible)
    {
        if (_inlineManager == null)
            return;
        List<SpriteTagInfo> sprites = ListPool<SpriteTagInfo>.Get();
        foreach (SpriteTagInfo sprite in _spriteInfo)
            if (!_lastRenderIndexs.Contains(sprite.Id))
                _lastRenderIndexs.Add(sprite.Id);
        for (int i = _lastRenderIndexs.Count - 1; i >= 0; i--)
        {
            int id = _lastRenderIndexs[i];
            sprites.Clear();
            foreach (SpriteTagInfo sprite in _spriteInfo)
                if (sprite.Id == id)
                    sprites.Add(sprite);
            _inlineManager.UpdateTextInfo(this, id, sprites.Count > 0 ? sprites : null, visible);
            if (sprites.Count == 0)
                _lastRenderIndexs.RemoveAt(i);
        }
        ListPool<SpriteTagInfo>.Release(sprites);
    }
}
