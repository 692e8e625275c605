namespace Stage;

/// <summary>A rectangle of a texture, with a pivot and a border that stays unstretched.</summary>
public sealed class Sprite : StageObject
{
    /// <param name="pivot">In fractions of the rectangle.</param>
    /// <param name="border">Left, bottom, right, top in pixels.</param>
    public static Sprite Create(Texture2D texture, Rect rect, Vector2 pivot, float pixelsPerUnit = 100f, Vector4 border = default) =>
        new() { Name = texture.Name, Texture = texture, Rect = rect, Pivot = pivot, PixelsPerUnit = pixelsPerUnit, Border = border };

    public Texture2D Texture { get; set; } = null!;
    public Rect Rect { get; set; }
    public Vector2 Pivot { get; set; } = new(0.5f, 0.5f);
    public float PixelsPerUnit { get; set; } = 100f;
    public Vector4 Border { get; set; }

    /// <summary>The picture's texture coordinates: left, bottom, right, top.</summary>
    public Vector4 OuterUv => new(Rect.X / Texture.Width, Rect.Y / Texture.Height, Rect.XMax / Texture.Width, Rect.YMax / Texture.Height);
    /// <summary>The same inside the border.</summary>
    public Vector4 InnerUv => new((Rect.X + Border.X) / Texture.Width, (Rect.Y + Border.Y) / Texture.Height,
        (Rect.XMax - Border.Z) / Texture.Width, (Rect.YMax - Border.W) / Texture.Height);

    /// <summary>Where the picture lies around its pivot, in units of the scene.</summary>
    public Bounds Bounds => new((Vector2.One * 0.5f - Pivot) * Rect.Size / PixelsPerUnit, Rect.Size / PixelsPerUnit);
}
