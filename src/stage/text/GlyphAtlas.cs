using System.Runtime.InteropServices;
using SkiaSharp;

namespace Stage;

/// <summary>
/// The texture that caches the glyphs of all fonts at the pixel sizes in use. When full it is cleared, or doubled if it
/// has filled up quickly. Both create a new texture; the old one is destroyed at the end of the frame.
/// Very large glyphs are rasterized smaller and magnified, the more so if those in view do not fit together.
/// </summary>
internal sealed class GlyphAtlas
{
    private const int FirstSize = 1024;
    private const int LastSize = 4096;
    public const int Padding = 1;

    /// <summary>The longest side that a glyph may have in the atlas.</summary>
    private const int MostTexels = 256;
    private const int FewestTexels = 32;

    /// <summary>After it was cleared, the texts in view ask for their glyphs again within this time.</summary>
    private const int FramesToRefill = 10;

    /// <summary>
    /// If it takes longer than this to fill, most of its glyphs are no longer shown, such as old lines of a chat.
    /// </summary>
    private const float SecondsToOutgrow = 60f;

    /// <summary>
    /// For this long after the texture was cleared for lack of room, very large glyphs are still rasterized coarser,
    /// because more of them may follow, as in a chat. They stay so until the texture is cleared again.
    /// </summary>
    private const float SecondsToRecover = 10f;

    private readonly Dictionary<Key, Glyph> glyphs = [];
    private readonly List<Shelf> shelves = [];
    private readonly SKPaint paint = new() { Color = SKColors.White, IsAntialias = true };
    private SKBitmap scratch = new(64, 64, SKColorType.Rgba8888, SKAlphaType.Premul);
    private int top = 2;
    private int mostTexels = MostTexels;
    private int clearedInFrame = -FramesToRefill;
    private double clearedAt = double.NegativeInfinity;
    private double renewedAt;

    /// <param name="Face">Its id, because the table must not keep the faces of fonts that are no longer used.</param>
    /// <param name="Character">A code point, or the key of a shape of the face.</param>
    /// <param name="Phase">The horizontal subpixel offset, in quarters of a pixel.</param>
    private readonly record struct Key(int Face, int Character, int SizeInEighths, int Phase);

    private struct Shelf
    {
        public int Y;
        public int Height;
        public int X;
    }

    public Texture2D Texture { get; private set; } = NewTexture(FirstSize);

    /// <summary>Incremented whenever the texture coordinates of existing glyphs change.</summary>
    public int Version { get; private set; }

    /// <summary>A hash set, because thousands of texts subscribe and unsubscribe.</summary>
    public HashSet<Action> Listeners { get; } = [];

    private static Texture2D NewTexture(int size) =>
        new(size, size, mipmaps: false) { Name = "Glyphs", WrapMode = TextureWrap.Clamp };

    /// <summary>Returns the cached glyph, rasterizing it if needed. Returns null for a blank glyph.</summary>
    public Glyph? Find(FontFace face, int character, float size, int phase)
    {
        Key key = new(face.Id, character, (int)MathF.Round(size * 8f), phase);
        ref Glyph? known = ref CollectionsMarshal.GetValueRefOrAddDefault(glyphs, key, out bool exists);
        if (exists)
            return known;
        Glyph? made = Draw(face, character, key.SizeInEighths / 8f, phase / 4f);
        glyphs[key] = made!; // the reference may have moved: drawing can empty the table
        return made;
    }

    private Glyph? Draw(FontFace face, int character, float size, float phase)
    {
        if (Time.UnscaledAsDouble - clearedAt > SecondsToRecover)
            mostTexels = MostTexels;
        SKRect ink = face.Measure(character, size, paint);
        float scale = MathF.Max(1f, MathF.Max(ink.Width, ink.Height) / mostTexels);
        if (scale > 1f)
        {
            size /= scale;
            phase /= scale;
            ink = face.Measure(character, size, paint);
        }
        if (ink.Width <= 0f || ink.Height <= 0f)
            return null;
        int left = (int)MathF.Floor(ink.Left + phase) - Padding;
        int above = (int)MathF.Floor(ink.Top) - Padding;
        int width = (int)MathF.Ceiling(ink.Right + phase) + Padding - left;
        int height = (int)MathF.Ceiling(ink.Bottom) + Padding - above;
        // This comes before the drawing, because a listener for new textures may draw a glyph of its own.
        if (Place(width, height) is not var (x, y))
            return null;
        if (width > scratch.Width || height > scratch.Height)
        {
            int side = Math.Max(scratch.Width * 2, Math.Max(width, height));
            scratch.Dispose();
            scratch = new(side, side, SKColorType.Rgba8888, SKAlphaType.Premul);
        }
        scratch.Erase(SKColors.Transparent, new(0, 0, width, height));
        using (SKCanvas canvas = new(scratch))
        using (SKTextBlob? text = face.Lay(character, size))
            canvas.DrawText(text, phase - left, -above, paint);
        bool isColored = Copy(x, y, width, height);
        return new(x, y, width, height, left, -above, scale, Texture.Width) { IsColored = isColored };
    }

    /// <summary>Copies the scratch bitmap into the texture, and returns whether it has colours.</summary>
    private bool Copy(int x, int y, int width, int height)
    {
        bool isColored = false;
        ReadOnlySpan<Color32> pixels = MemoryMarshal.Cast<byte, Color32>(scratch.GetPixelSpan());
        for (int row = 0; row < height; row++) // the texture's first row is the lowest, the bitmap's the highest
        {
            ReadOnlySpan<Color32> from = pixels.Slice((height - 1 - row) * scratch.Width, width);
            Span<Color32> to = Texture.Raw.Slice((y + row) * Texture.Width + x, width);
            for (int column = 0; column < width; column++)
            {
                Color32 c = from[column];
                if (c.R == c.A && c.G == c.A && c.B == c.A)
                {
                    to[column] = new(255, 255, 255, c.A);
                    continue;
                }
                isColored = true;
                to[column] = new(Unmultiplied(c.R), Unmultiplied(c.G), Unmultiplied(c.B), c.A);

                byte Unmultiplied(byte part) => (byte)Math.Min(255, part * 255 / c.A);
            }
        }
        Texture.ApplyRows(y, height);
        return isColored;
    }

    private bool IsRefilling => Time.FrameCount - clearedInFrame < FramesToRefill;

    /// <summary>Returns null if there is no room, although all glyphs are as small as can be.</summary>
    private (int X, int Y)? Place(int width, int height)
    {
        while (true)
        {
            Span<Shelf> open = CollectionsMarshal.AsSpan(shelves);
            for (int i = 0; i < open.Length; i++)
                if (
                    open[i].Height >= height
                    && open[i].Height <= height + 4 + height / 8
                    && open[i].X + width <= Texture.Width
                )
                {
                    open[i].X += width;
                    return (open[i].X - width, open[i].Y);
                }
            int high = (height + 3) & ~3;
            if (top + high <= Texture.Height)
            {
                shelves.Add(
                    new()
                    {
                        Y = top,
                        Height = high,
                        X = width,
                    }
                );
                top += high;
                return (0, top - high);
            }
            if (Texture.Width == LastSize && IsRefilling && mostTexels == FewestTexels)
                return null;
            Grow();
        }
    }

    private void Grow()
    {
        Texture2D old = Texture;
        double now = Time.UnscaledAsDouble;
        bool isOutgrown = now - renewedAt < SecondsToOutgrow;
        renewedAt = now;
        if (isOutgrown && old.Width < LastSize)
        {
            Texture = NewTexture(old.Width * 2);
            for (int row = 0; row < old.Height; row++)
                old.Raw.Slice(row * old.Width, old.Width).CopyTo(Texture.Raw[(row * Texture.Width)..]);
            foreach (Glyph? glyph in glyphs.Values)
                glyph?.Grown(Texture.Width);
        }
        else
        {
            if (IsRefilling)
                mostTexels /= 2;
            clearedInFrame = Time.FrameCount;
            clearedAt = now;
            Texture = NewTexture(old.Width);
            glyphs.Clear();
            shelves.Clear();
            top = 2;
        }
        Version++;
        StageObject.Destroy(old);
        foreach (Action listener in Listeners.ToArray())
            DebugLog.Guard(listener);
    }
}
