namespace Stage.Graphics;

internal readonly record struct SpriteCorner(Vector3 Position, Color32 Color, Vector2 Uv);

/// <summary>Gathers sprites that follow each other with one material and texture into one draw. Their corners are in the world.</summary>
internal sealed class SpriteBatch
{
    public const int Most = 8192;
    private SpriteCorner[] corners = new SpriteCorner[256];
    private int count;

    public ReadOnlySpan<SpriteCorner> Corners => corners.AsSpan(0, count);
    public SceneMaterial? Material { get; private set; }
    public Texture? Texture { get; private set; }
    public bool IsEmpty => count == 0;

    /// <summary>Such a sprite can join those that wait.</summary>
    public bool Takes(SceneMaterial material, Texture texture) => ReferenceEquals(material, Material) && ReferenceEquals(texture, Texture) && count < Most * 4;

    public void Begin(SceneMaterial? material, Texture? texture) => (Material, Texture, count) = (material, texture, 0);

    /// <summary>Room for the corners of one more.</summary>
    public Span<SpriteCorner> Add()
    {
        if (count == corners.Length) Array.Resize(ref corners, count * 2);
        count += 4;
        return corners.AsSpan(count - 4, 4);
    }
}
