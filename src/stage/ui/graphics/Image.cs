/*
 * Builds the mesh of a sprite on a canvas and answers whether a raycast hits a sufficiently opaque
 * pixel of it. The setters store a value and mark the graphic dirty; the triangles are made later
 * in OnPopulateMesh, which chooses between Quad, Slice, Tile and FillPart by type, sprite and
 * borders. These helpers take a rectangle in canvas units and a matching range of texture
 * coordinates from UvOf. IsRaycastLocationValid goes the other way, from a point to a sprite
 * pixel, and shares Fit and Borders with the drawing. A change to how an image is laid out
 * therefore has to be made in InSprite too.
 */
namespace Stage.UI;

/// <summary>Shows a sprite: whole, with unstretched borders, as tiles, or filled up to an amount.</summary>
public class Image : MaskableGraphic, ILayoutElement, IRaycastFilter
{
    public enum ImageType
    {
        Simple,
        Sliced,
        Tiled,
        Filled,
    }

    /// <summary>
    /// The radial methods turn about different points: Radial90 about a corner, Radial180 about the
    /// middle of a side, Radial360 about the centre.
    /// </summary>
    public enum FillMethod
    {
        Horizontal,
        Vertical,
        Radial90,
        Radial180,
        Radial360,
    }

    /// <summary>The maximum number of tiles. Beyond it, the tiles are enlarged.</summary>
    private const int MaxTiles = 16000;

    private Sprite? sprite;
    private Sprite? overrideSprite;
    private ImageType type;
    private FillMethod fill = FillMethod.Radial360;
    private bool preserveAspect;
    private bool fillCenter = true;
    private bool fillClockwise = true;
    private float fillAmount = 1f;
    private float pixelsPerUnitMultiplier = 1f;
    /// <summary>
    /// The meaning depends on the fill method. For the straight fills, 1 starts at the right or
    /// top, and other values act as 0.
    /// </summary>
    private int fillOrigin;
    /// <summary>
    /// Read only by WithoutNeighbours, to work out how many screen pixels a tile's pixel covers.
    /// </summary>
    private float nodeScale = 1f;

    public virtual Sprite? Sprite
    {
        get => sprite;
        set
        {
            if (ReferenceEquals(sprite, value))
                return;
            sprite = value;
            // The sprite affects the texture, the mesh and the preferred size, so marking only the
            // vertices would not be enough.
            SetAllDirty();
        }
    }

    /// <summary>Replaces the sprite while it is set. The getter returns the sprite that is shown.</summary>
    [NotAuthored]
    public virtual Sprite? OverrideSprite
    {
        get => overrideSprite != null ? overrideSprite : sprite;
        set
        {
            if (ReferenceEquals(overrideSprite, value))
                return;
            overrideSprite = value;
            SetAllDirty();
        }
    }

    public ImageType Type
    {
        get => type;
        set
        {
            SetMeshField(ref type, value);
            // Only tiles use nodeScale while building the mesh, so the other types need no new
            // mesh when the scale changes.
            Renderer.DependsOnScale = type == ImageType.Tiled;
        }
    }

    internal override void WhenScaleSettled(float scale) => SetMeshField(ref nodeScale, scale);

    /// <summary>A simple or filled image keeps the sprite's proportions inside its rectangle.</summary>
    public bool PreserveAspect
    {
        get => preserveAspect;
        set => SetMeshField(ref preserveAspect, value);
    }

    /// <summary>A sliced or tiled image also draws what lies between its borders.</summary>
    public bool FillCenter
    {
        get => fillCenter;
        set => SetMeshField(ref fillCenter, value);
    }

    public FillMethod Fill
    {
        get => fill;
        set
        {
            if (fill == value)
                return;
            fill = value;
            // An origin has no common meaning across methods: 1 is the right for Horizontal but
            // the left side for Radial180. Outside a scene the origin is kept, so Fill and
            // FillOrigin can then be set in either order.
            if (IsInScene)
                fillOrigin = 0;
            SetVerticesDirty();
        }
    }

    /// <summary>From 0 to 1.</summary>
    public float FillAmount
    {
        get => fillAmount;
        set => SetMeshField(ref fillAmount, Maths.Clamp01(value));
    }

    public bool FillClockwise
    {
        get => fillClockwise;
        set => SetMeshField(ref fillClockwise, value);
    }

    /// <summary>
    /// Horizontal: left, right. Vertical: bottom, top. Radial 90: lower left and on clockwise by corners. Radial 180
    /// and 360: bottom and on clockwise by sides (360: bottom, right, top, left).
    /// </summary>
    public int FillOrigin
    {
        get => fillOrigin;
        set => SetMeshField(ref fillOrigin, value);
    }

    /// <summary>Borders and tiles are drawn smaller by this factor.</summary>
    public float PixelsPerUnitMultiplier
    {
        get => pixelsPerUnitMultiplier;
        set
        {
            // Borders, Tile and InSprite rely on a value above zero, as the first two divide by
            // it.
            pixelsPerUnitMultiplier = MathF.Max(0.01f, value);
            SetVerticesDirty();
        }
    }

    /// <summary>
    /// Raycasts pass through pixels whose alpha is below this value. With 0, the whole rectangle is hit.
    /// </summary>
    public float AlphaHitThreshold { get; set; }

    /// <summary>
    /// True if at least one side has a border. It follows the sprite that is shown, so an override
    /// can switch slicing on or off.
    /// </summary>
    public bool HasBorder => OverrideSprite is var shown && shown != null && ((Vector4)shown.Border).SqrLength > 0f;

    /// <summary>Sprite pixels for one unit of the canvas.</summary>
    public float PixelsPerUnit
    {
        // Without a sprite or canvas, 100 stands in for the missing value. A sprite of 200 on a
        // canvas with a reference of 100 gives 2, so 64 sprite pixels become 32 units.
        get
        {
            float own = OverrideSprite is var shown && shown != null ? shown.PixelsPerUnit : 100f;
            return own / (Canvas is var canvas && canvas != null ? canvas.RootCanvas.ReferencePixelsPerUnit : 100f);
        }
    }

    /// <summary>The sprite's texture, or the material's texture if there is no sprite.</summary>
    public override Texture? MainTexture =>
        OverrideSprite is var shown && shown != null ? shown.Texture
        : Material is var material && material != null ? material.MainTexture
        : null;

    public override void SetNativeSize()
    {
        Sprite? shown = OverrideSprite;
        if (shown == null)
            return;
        // The anchors are joined first, so that SizeDelta is the size itself and not a difference
        // from the space between them.
        RectNode!.AnchorMax = RectNode.AnchorMin;
        RectNode.SizeDelta = shown.Rect.Size / PixelsPerUnit;
        SetAllDirty();
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        Sprite? shown = OverrideSprite;
        Rect rect = GetPixelAdjustedRect();
        Rect uv = shown == null ? new(0, 0, 1, 1) : UvOf(shown);
        // The order of the cases matters. The first two take a missing sprite, so the later ones
        // can rely on it being there: without one, a filled image is still cut by its amount and
        // the other types are a plain quad. A sliced image without borders falls through to the
        // default and is stretched.
        switch (type)
        {
            case ImageType.Filled when shown == null:
                FillPart(mesh, rect, uv);
                break;
            case var _ when shown == null:
                Quad(mesh, rect, uv);
                break;
            case ImageType.Sliced when HasBorder:
                Slice(mesh, shown, rect, uv);
                break;
            case ImageType.Tiled:
                Tile(mesh, shown, rect, uv);
                break;
            case ImageType.Filled:
                FillPart(mesh, preserveAspect ? Fit(rect, shown) : rect, uv);
                break;
            case ImageType.Simple when preserveAspect:
                Quad(mesh, Fit(rect, shown), uv);
                break;
            default:
                Quad(mesh, rect, uv);
                break;
        }
    }

    private void Quad(UiMesh mesh, Rect at, Rect uv) => mesh.AddQuad(at.Min, at.Max, Color, uv.Min, uv.Max);

    /// <summary>
    /// Divides the sprite's pixel rectangle by the texture's size: x 64 and width 32 in a texture
    /// 256 wide give 0.25 and 0.125.
    /// </summary>
    private static Rect UvOf(Sprite sprite)
    {
        Rect r = sprite.Rect;
        float w = sprite.Texture.Width;
        float h = sprite.Texture.Height;
        return new(r.X / w, r.Y / h, r.Width / w, r.Height / h);
    }

    /// <summary>
    /// Returns the largest rectangle with the sprite's proportions that fits, placing the spare
    /// room by the pivot. A 200 by 100 sprite in a 100 by 100 rectangle becomes 100 by 50, and a
    /// pivot of 0.5 raises it by 25.
    /// </summary>
    private Rect Fit(Rect rect, Sprite shown)
    {
        Vector2 size = shown.Rect.Size;
        // An empty side has no proportions and would lead to a division by zero.
        if (size.X <= 0f || size.Y <= 0f || rect.Height <= 0f || rect.Width <= 0f)
            return rect;
        Vector2 pivot = RectNode!.Pivot;
        if (size.X / size.Y > rect.Width / rect.Height)
        {
            float height = rect.Width * size.Y / size.X;
            return new(rect.X, rect.Y + (rect.Height - height) * pivot.Y, rect.Width, height);
        }
        float width = rect.Height * size.X / size.Y;
        return new(rect.X + (rect.Width - width) * pivot.X, rect.Y, width, rect.Height);
    }

    /// <summary>The sprite's borders in canvas units; they shrink when the rectangle has no room for both.</summary>
    private Vector4 Borders(Sprite shown, Rect rect)
    {
        // X and Z are the left and right borders, Y and W the bottom and top.
        Vector4 border = shown.Border * (1f / (PixelsPerUnit * pixelsPerUnitMultiplier));
        float x = border.X + border.Z;
        float y = border.Y + border.W;
        // Both sides shrink by the same factor: borders of 30 and 10 in a width of 20 become 15
        // and 5. Each axis is handled alone. The test for x above zero prevents a division by zero
        // when a rectangle of negative width meets a sprite without borders.
        if (x > rect.Width && x > 0f)
        {
            border.X *= rect.Width / x;
            border.Z *= rect.Width / x;
        }
        if (y > rect.Height && y > 0f)
        {
            border.Y *= rect.Height / y;
            border.W *= rect.Height / y;
        }
        return border;
    }

    /// <summary>
    /// The texture coordinates between the borders. They come from the sprite's own border pixels,
    /// so borders that were shrunk on the canvas still show their whole picture, only smaller.
    /// </summary>
    private static Rect Inner(Rect uv, Sprite shown)
    {
        Vector4 b = shown.Border;
        float w = shown.Texture.Width;
        float h = shown.Texture.Height;
        return Rect.MinMax(uv.X + b.X / w, uv.Y + b.Y / h, uv.XMax - b.Z / w, uv.YMax - b.W / h);
    }

    private void Slice(UiMesh mesh, Sprite shown, Rect rect, Rect uv)
    {
        Vector4 border = Borders(shown, rect);
        Rect inner = Inner(uv, shown);
        // Four lines on each axis cut the image into three columns and three rows. Positions and
        // texture coordinates share their indices, so the arrays must stay in the same order.
        ReadOnlySpan<float> x = [rect.X, rect.X + border.X, rect.XMax - border.Z, rect.XMax];
        ReadOnlySpan<float> y = [rect.Y, rect.Y + border.Y, rect.YMax - border.W, rect.YMax];
        ReadOnlySpan<float> u = [uv.X, inner.X, inner.XMax, uv.XMax];
        ReadOnlySpan<float> v = [uv.Y, inner.Y, inner.YMax, uv.YMax];
        // Cells without width or height are skipped, such as those of a missing border or a middle
        // that the borders have used up. Column 1, row 1 is the centre.
        for (int column = 0; column < 3; column++)
        for (int row = 0; row < 3; row++)
            if ((fillCenter || column != 1 || row != 1) && x[column] < x[column + 1] && y[row] < y[row + 1])
                mesh.AddQuad(
                    new(x[column], y[row]),
                    new(x[column + 1], y[row + 1]),
                    Color,
                    new(u[column], v[row]),
                    new(u[column + 1], v[row + 1])
                );
    }

    private void Tile(UiMesh mesh, Sprite shown, Rect rect, Rect uv)
    {
        Vector4 border = Borders(shown, rect);
        Rect inner = Inner(uv, shown);
        Vector2 borders = new(shown.Border.X + shown.Border.Z, shown.Border.Y + shown.Border.W);
        // One tile is the sprite without its borders, in canvas units.
        Vector2 tile = (shown.Rect.Size - borders) / (PixelsPerUnit * pixelsPerUnitMultiplier);
        Rect middle = Rect.MinMax(rect.X + border.X, rect.Y + border.Y, rect.XMax - border.Z, rect.YMax - border.W);
        // A sprite that is all border on an axis leaves no tile size there, so one tile spans the
        // middle.
        if (tile.X <= 0f)
            tile.X = middle.Width;
        if (tile.Y <= 0f)
            tile.Y = middle.Height;
        // With no usable size from sprite or middle, the count below would divide by zero.
        if (tile.X <= 0f || tile.Y <= 0f)
            return;
        // Both sides grow by the square root of the excess, which lowers the count by about the
        // excess. 640 by 100 tiles are 64000, four times the limit, so the tile's sides double and
        // 320 by 50 remain.
        float count = MathF.Ceiling(middle.Width / tile.X) * MathF.Ceiling(middle.Height / tile.Y);
        if (count > MaxTiles)
            tile *= MathF.Sqrt(count / MaxTiles);

        // Only the repeated directions use the shrunken range. Across its border, an edge keeps
        // the full range, so that it meets the corners without losing pixels.
        Rect repeated = WithoutNeighbours(inner, shown);
        Run(middle, repeated, tile, fillCenter);
        if (!HasBorder)
            return;
        // The edges are tiled, and each corner is drawn once.
        Run(
            Rect.MinMax(rect.X, middle.Y, middle.X, middle.YMax),
            Rect.MinMax(uv.X, repeated.Y, inner.X, repeated.YMax),
            new(border.X, tile.Y)
        );
        Run(
            Rect.MinMax(middle.XMax, middle.Y, rect.XMax, middle.YMax),
            Rect.MinMax(inner.XMax, repeated.Y, uv.XMax, repeated.YMax),
            new(border.Z, tile.Y)
        );
        Run(
            Rect.MinMax(middle.X, rect.Y, middle.XMax, middle.Y),
            Rect.MinMax(repeated.X, uv.Y, repeated.XMax, inner.Y),
            new(tile.X, border.Y)
        );
        Run(
            Rect.MinMax(middle.X, middle.YMax, middle.XMax, rect.YMax),
            Rect.MinMax(repeated.X, inner.YMax, repeated.XMax, uv.YMax),
            new(tile.X, border.W)
        );
        // A corner's step equals its area, so the loops in Run place one tile. A missing border
        // makes the step zero and draws nothing.
        Run(
            Rect.MinMax(rect.X, rect.Y, middle.X, middle.Y),
            Rect.MinMax(uv.X, uv.Y, inner.X, inner.Y),
            new(border.X, border.Y)
        );
        Run(
            Rect.MinMax(middle.XMax, rect.Y, rect.XMax, middle.Y),
            Rect.MinMax(inner.XMax, uv.Y, uv.XMax, inner.Y),
            new(border.Z, border.Y)
        );
        Run(
            Rect.MinMax(rect.X, middle.YMax, middle.X, rect.YMax),
            Rect.MinMax(uv.X, inner.YMax, inner.X, uv.YMax),
            new(border.X, border.W)
        );
        Run(
            Rect.MinMax(middle.XMax, middle.YMax, rect.XMax, rect.YMax),
            Rect.MinMax(inner.XMax, inner.YMax, uv.XMax, uv.YMax),
            new(border.Z, border.W)
        );

        // Repeats one part of the texture over an area, from the lower left, each copy being as
        // large as the step. The check on the step also keeps the loops from running without
        // advancing.
        void Run(Rect area, Rect part, Vector2 step, bool wanted = true)
        {
            if (!wanted || step.X <= 0f || step.Y <= 0f)
                return;
            // The margin keeps rounding in the summed steps from adding a sliver at the end.
            for (float y = area.Y; y < area.YMax - 0.001f; y += step.Y)
            for (float x = area.X; x < area.XMax - 0.001f; x += step.X)
            {
                // The last tile of a row or column is cut.
                Vector2 share = new(MathF.Min(1f, (area.XMax - x) / step.X), MathF.Min(1f, (area.YMax - y) / step.Y));
                // Position and texture coordinates are cut by the same share, so the last tile is
                // cropped and not squeezed. An area 25 wide with a step of 10 ends with a tile of
                // share 0.5.
                mesh.AddQuad(
                    new(x, y),
                    new Vector2(x, y) + step * share,
                    Color,
                    part.Min,
                    part.Min + part.Size * share
                );
            }
        }
    }

    /// <summary>
    /// Shrinks the texture coordinates of a tile so far that filtering does not mix in what lies beside it in the texture,
    /// which would show as a line between the tiles. A picture that is shown pixel by pixel is not filtered.
    /// </summary>
    private Rect WithoutNeighbours(Rect uv, Sprite shown)
    {
        // Sprite pixels for one screen pixel: above 1 the sprite is shown reduced, below 1
        // enlarged.
        float perPixel =
            PixelsPerUnit
            * pixelsPerUnitMultiplier
            / (Canvas is var canvas && canvas != null ? canvas.ScaleFactor * nodeScale : 1f);
        if (MathF.Abs(perPixel - 1f) < 0.001f)
            return uv;
        Texture2D texture = shown.Texture;
        // A mipmap's pixels are wider.
        float reach =
            texture.MipmapCount > 1 && perPixel > 1f ? MathF.Pow(2f, MathF.Ceiling(MathF.Log2(perPixel)) - 1f) : 0.5f;
        // Half a pixel of the level in use is enough. At 3 sprite pixels per screen pixel the
        // reach is 2, half of a mipmap pixel 4 wide. The cap of a quarter per side leaves at least
        // half of a tiny tile.
        Vector2 by = new(
            MathF.Min(reach / texture.Width, uv.Width * 0.25f),
            MathF.Min(reach / texture.Height, uv.Height * 0.25f)
        );
        // A side on the texture's own border has no neighbour in the texture and stays where it
        // is.
        return Rect.MinMax(
            uv.X > 0f ? uv.X + by.X : 0f,
            uv.Y > 0f ? uv.Y + by.Y : 0f,
            uv.XMax < 1f ? uv.XMax - by.X : 1f,
            uv.YMax < 1f ? uv.YMax - by.Y : 1f
        );
    }

    private void FillPart(UiMesh mesh, Rect rect, Rect uv)
    {
        if (fillAmount < 0.001f)
            return;
        // A full image needs no cutting, whatever the method and origin.
        if (fillAmount >= 1f)
        {
            Quad(mesh, rect, uv);
            return;
        }
        if (fill is FillMethod.Horizontal or FillMethod.Vertical)
        {
            // The minimum and maximum are shares of the rectangle and apply to the texture range
            // as well, so the sprite is uncovered, not squeezed. An amount of 0.3 from the right
            // covers 0.7 to 1.
            int axis = fill == FillMethod.Horizontal ? 0 : 1;
            Vector2 min = Vector2.Zero;
            Vector2 max = Vector2.One;
            if (fillOrigin == 1)
                min[axis] = 1f - fillAmount;
            else
                max[axis] = fillAmount;
            mesh.AddQuad(
                rect.Min + rect.Size * min,
                rect.Min + rect.Size * max,
                Color,
                uv.Min + uv.Size * min,
                uv.Min + uv.Size * max
            );
            return;
        }
        foreach (Vector2[] part in RadialFill.Parts(fill, fillOrigin, fillAmount, fillClockwise))
        {
            // Indices count from the start of the mesh, which already holds the vertices of
            // earlier parts.
            int first = mesh.VertexCount;
            foreach (Vector2 at in part)
                mesh.AddVertex(rect.Min + rect.Size * at, Color, uv.Min + uv.Size * at);
            // A fan around the first point, which suits the convex polygons that RadialFill
            // returns.
            for (int i = 2; i < part.Length; i++)
                mesh.AddTriangle(first, first + i - 1, first + i);
        }
    }

    public virtual bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera)
    {
        Sprite? shown = OverrideSprite;
        if (AlphaHitThreshold <= 0f || shown == null)
            return true;
        // No alpha reaches a threshold above 1, so such an image is not hit at all.
        if (
            AlphaHitThreshold > 1f
            || !RectNodeUtility.ScreenPointToLocalPoint(RectNode!, screenPoint, eventCamera, out Vector2 local)
        )
            return false;
        // Must match the rectangle chosen in OnPopulateMesh, where only simple and filled images
        // are fitted.
        Rect rect =
            preserveAspect && type is ImageType.Simple or ImageType.Filled
                ? Fit(GetPixelAdjustedRect(), shown)
                : GetPixelAdjustedRect();
        Vector2 at = InSprite(local - rect.Min, rect, shown);
        // The place is in pixels from the sprite's corner, so the sprite's position in the texture
        // is added before normalizing.
        Vector2 uv = (shown.Rect.Min + at) * new Vector2(1f / shown.Texture.Width, 1f / shown.Texture.Height);
        return shown.Texture.GetPixelBilinear(uv.X, uv.Y).A >= AlphaHitThreshold;
    }

    /// <summary>The sprite's pixel that is drawn at a place in the rectangle.</summary>
    private Vector2 InSprite(Vector2 local, Rect rect, Sprite shown)
    {
        Vector2 size = shown.Rect.Size;
        // These are drawn as one stretched picture, so a plain proportion is enough.
        if (type is ImageType.Simple or ImageType.Filled || !HasBorder && type == ImageType.Sliced)
            return new(local.X / rect.Width * size.X, local.Y / rect.Height * size.Y);
        Vector4 border = shown.Border;
        Vector4 drawn = Borders(shown, rect);
        // Each axis falls into a low border, a high border or the middle. With a sprite 30 wide,
        // borders of 10 and one pixel per unit, drawn 110 wide, a sliced image maps 55 to 15,
        // halfway through the middle. A tiled one maps 37 to 17, as 27 past the border is 7 into
        // the third tile.
        for (int axis = 0; axis < 2; axis++)
        {
            float low = axis == 0 ? border.X : border.Y;
            float high = axis == 0 ? border.Z : border.W;
            float drawnLow = axis == 0 ? drawn.X : drawn.Y;
            float drawnHigh = axis == 0 ? drawn.Z : drawn.W;
            float length = rect.Size[axis];
            if (local[axis] <= drawnLow)
                local[axis] *= drawnLow > 0f ? low / drawnLow : 1f;
            else if (length - local[axis] <= drawnHigh)
                local[axis] = size[axis] - (length - local[axis]) * (drawnHigh > 0f ? high / drawnHigh : 1f);
            else if (type == ImageType.Sliced)
                local[axis] = Maths.Lerp(
                    low,
                    size[axis] - high,
                    Maths.InverseLerp(drawnLow, length - drawnHigh, local[axis])
                );
            else
                local[axis] =
                    low
                    + Maths.Repeat(
                        (local[axis] - drawnLow) * PixelsPerUnit * pixelsPerUnitMultiplier,
                        size[axis] - low - high
                    );
        }
        return local;
    }

    /// <summary>
    /// Nothing is cached: the preferred sizes are computed from the sprite at each read.
    /// </summary>
    public virtual void MeasureHorizontal() { }

    public virtual void MeasureVertical() { }

    public virtual float MinWidth => 0f;
    public virtual float MinHeight => 0f;
    public virtual float FlexibleWidth => -1f;
    public virtual float FlexibleHeight => -1f;
    public virtual float PreferredWidth => Preferred(0);
    public virtual float PreferredHeight => Preferred(1);
    public virtual int LayoutPriority => 0;

    /// <summary>
    /// A sliced or tiled image asks only for room for its borders, since its middle can take any
    /// size; the others ask for the whole sprite. Borders of 12 and 8 at 2 pixels per unit give 10.
    /// </summary>
    private float Preferred(int axis)
    {
        Sprite? shown = OverrideSprite;
        if (shown == null)
            return 0f;
        Vector4 border = shown.Border;
        float pixels = type is ImageType.Sliced or ImageType.Tiled
            ? axis == 0
                ? border.X + border.Z
                : border.Y + border.W
            : shown.Rect.Size[axis];
        return pixels / PixelsPerUnit;
    }
}
