namespace Stage;

// Packing textures into an atlas.
public sealed partial class Texture2D
{
    /// <summary>
    /// Turns this texture into the smallest atlas of the given textures, and returns their places in texture
    /// coordinates. If they do not fit, all are halved until they do.
    /// </summary>
    /// <param name="padding">The gap between the textures, in pixels.</param>
    public Rect[] PackTextures(Texture2D[] textures, int padding = 0, int maximumSize = 2048)
    {
        if (padding < 0 || textures.Contains(this))
            throw new ArgumentException("An atlas holds other textures, with no less than nothing between them.");
        for (int shrink = 1; shrink <= MaxSize; shrink *= 2)
        for (
            int width = 1, height = 1;
            width <= Math.Min(maximumSize, MaxSize);
            (width, height) = width == height ? (width * 2, height) : (width, width)
        )
        {
            if (InRows(textures, shrink, padding, width, height) is not { } places)
                continue;
            Resize(width, height);
            for (int i = 0; i < places.Length; i++)
                Paste(textures[i], places[i]);
            return Array.ConvertAll(
                places,
                place => new Rect(place.X / width, place.Y / height, place.Width / width, place.Height / height)
            );
        }
        throw new ArgumentException($"{textures.Length} textures do not fit an atlas of {maximumSize} pixels.");
    }

    /// <summary>Packs the textures in rows, tallest first. Returns null if they do not fit.</summary>
    private static Rect[]? InRows(Texture2D[] textures, int shrink, int padding, int width, int height)
    {
        Rect[] places = new Rect[textures.Length];
        long x = 0;
        long y = 0;
        long nextRow = 0;
        foreach (var (i, texture) in textures.Index().OrderByDescending(entry => entry.Item.Height))
        {
            int across = Math.Max(1, texture.Width / shrink);
            int up = Math.Max(1, texture.Height / shrink);
            if (x + across > width)
                (x, y) = (0, nextRow);
            if (across > width || y + up > height)
                return null;
            places[i] = new(x, y, across, up);
            (x, nextRow) = (x + across + padding, Math.Max(nextRow, y + up + padding));
        }
        return places;
    }

    private void Paste(Texture2D texture, Rect place)
    {
        for (int y = 0; y < place.Height; y++)
        for (int x = 0; x < place.Width; x++)
            SetPixel(
                (int)place.X + x,
                (int)place.Y + y,
                texture.GetPixelBilinear((x + 0.5f) / place.Width, (y + 0.5f) / place.Height)
            );
    }
}
