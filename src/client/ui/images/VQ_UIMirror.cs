/*
 * Edits the triangles that the base image generates so that a partial sprite fills the whole
 * rectangle. OnPopulateMesh copies them into a shared list, changes them there and writes them
 * back. Simple and sliced images are first squeezed towards the left or bottom edge, then doubled
 * by reflected copies, so the squeeze must come before the mirroring. Tiled images keep their
 * geometry and only have texture coordinates reversed. The steps work on one mirrored axis at a
 * time.
 */
using System.Runtime.InteropServices;
using Stage.Graphics;
using Stage.UI;

namespace VQ.UI;

/// <summary>
/// Draws a symmetric picture from a sprite that holds only its left half, bottom half or bottom-left quarter. A tiled
/// image flips every second tile instead, and a filled image is not mirrored.
/// </summary>
public class VQ_UIMirror : Image
{
    public enum MIRROR_TYPE
    {
        HORIZONTAL,
        VERTICAL,
        QUARTER,
    }

    private MIRROR_TYPE _mirrorType;

    /// <summary>The triangle list being edited. It is reused between rebuilds.</summary>
    private readonly List<UiVertex> _vertexs = [];

    public MIRROR_TYPE MirrorType
    {
        get => _mirrorType;
        set => SetMeshField(ref _mirrorType, value);
    }

    /// <summary>
    /// Gives direct access to the list's storage, so vertices can be edited by reference. Fetch it
    /// again after the list grows, because growth may move the storage.
    /// </summary>
    private Span<UiVertex> Stream => CollectionsMarshal.AsSpan(_vertexs);

    /// <summary>The mirrored axes, where 0 is x and 1 is y.</summary>
    private ReadOnlySpan<int> Axes =>
        _mirrorType switch
        {
            MIRROR_TYPE.HORIZONTAL => [0],
            MIRROR_TYPE.VERTICAL => [1],
            _ => [0, 1],
        };

    /// <summary>Resizes the image to the size of the complete, mirrored picture.</summary>
    public override void SetNativeSize()
    {
        Sprite? sprite = OverrideSprite;
        if (sprite == null)
            return;
        Vector2 size = sprite.Rect.Size / PixelsPerUnit;
        foreach (int axis in Axes)
            size[axis] *= 2f;
        // With both anchors together, the size delta is the actual size and not an offset from the
        // parent's size. A 100 by 40 sprite mirrored horizontally gives 200 by 40.
        RectNode!.AnchorMax = RectNode.AnchorMin;
        RectNode.SizeDelta = size;
        SetVerticesDirty();
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        base.OnPopulateMesh(mesh);
        Sprite? sprite = OverrideSprite;
        if (sprite == null || !IsActive() || Type == ImageType.Filled)
            return;
        Rect rect = GetPixelAdjustedRect();
        mesh.GetStream(_vertexs);
        if (Type == ImageType.Tiled)
            FlipTiles(rect, sprite);
        else
        {
            if (Type == ImageType.Sliced && HasBorder)
                SqueezeSliced(rect, sprite);
            else
                Squeeze(rect);
            Mirror(rect);
        }
        mesh.SetStream(_vertexs);
        _vertexs.Clear();
    }

    /// <summary>
    /// Halves each distance from the minimum edge. With x from -50 to 50, the right edge moves to
    /// 0, the centre, and the left edge stays.
    /// </summary>
    private void Squeeze(Rect rect)
    {
        foreach (int axis in Axes)
        foreach (ref UiVertex vertex in Stream)
            vertex.Position[axis] = (vertex.Position[axis] + rect.Min[axis]) / 2f;
    }

    private void SqueezeSliced(Rect rect, Sprite sprite)
    {
        foreach (int axis in Axes)
        {
            float border = sprite.Border[axis] / PixelsPerUnit;
            float bothBorders = border + sprite.Border[axis + 2] / PixelsPerUnit;
            // Borders that don't fit together shrink in proportion: 30 and 30 in a width of 40
            // leave 20 here.
            if (bothBorders > rect.Size[axis])
                border *= rect.Size[axis] / bothBorders;
            foreach (ref UiVertex vertex in Stream)
            {
                // The border is compared with the local coordinate, not with the distance from the edge. Existing
                // templates were designed with that result.
                float position = vertex.Position[axis];
                // With x from -50 to 50, a left border of 20 and a right one of 10, the columns
                // -50 and -30 stay, 40 becomes -5 and 50 becomes 0.
                if (border > rect.Size[axis] / 2f && position >= rect.Center[axis])
                    vertex.Position[axis] = rect.Center[axis];
                else if (position >= border)
                    vertex.Position[axis] = (position + rect.Min[axis]) / 2f;
            }
        }
        RemoveDegenerateTriangles();
    }

    private void RemoveDegenerateTriangles()
    {
        Span<UiVertex> stream = Stream;
        int count = stream.Length;
        for (int first = 0; first < count; )
        {
            Vector3 a = stream[first].Position;
            Vector3 b = stream[first + 1].Position;
            Vector3 c = stream[first + 2].Position;
            if (a.Near(b) || b.Near(c) || c.Near(a))
            {
                count -= 3;
                // The last triangle overwrites the collapsed one, and the index stays put so that
                // the moved triangle is tested too. Triangle order is not kept.
                stream.Slice(count, 3).CopyTo(stream[first..]);
            }
            else
                first += 3;
        }
        _vertexs.RemoveRange(count, stream.Length - count);
    }

    private void Mirror(Rect rect)
    {
        foreach (int axis in Axes)
        {
            int count = _vertexs.Count;
            // For a quarter the second pass also copies the first pass's result, so 6 vertices
            // become 12, then 24. The copies keep their texture coordinates, which makes the
            // picture run backwards.
            _vertexs.AddRange(_vertexs);
            foreach (ref UiVertex copy in Stream[count..])
                copy.Position[axis] = 2f * rect.Center[axis] - copy.Position[axis];
        }
    }

    private void FlipTiles(Rect rect, Sprite sprite)
    {
        Vector2 tile = sprite.Rect.Size / PixelsPerUnit;
        Vector4 inner = sprite.InnerUv;
        foreach (int axis in Axes)
            for (int first = 0; first < _vertexs.Count; first += 3)
            {
                Span<UiVertex> triangle = Stream.Slice(first, 3);
                float a = triangle[0].Position[axis];
                float b = triangle[1].Position[axis];
                float c = triangle[2].Position[axis];
                // The middle of the triangle's bounds is used because its corners lie on tile
                // borders, where rounding could pick the neighbouring tile. With tiles 50 wide, a
                // middle 75 from the edge is in tile 1, which is flipped.
                float centre = (MathF.Min(a, MathF.Min(b, c)) + MathF.Max(a, MathF.Max(b, c))) / 2f;
                if ((int)MathF.Floor((centre - rect.Min[axis]) / tile[axis]) % 2 == 0)
                    continue;
                // Reflects within the sprite's inner area: between 0.2 and 0.6, a coordinate of
                // 0.3 becomes 0.5.
                foreach (ref UiVertex vertex in triangle)
                    vertex.Uv0[axis] = inner[axis] + inner[axis + 2] - vertex.Uv0[axis];
            }
    }
}
