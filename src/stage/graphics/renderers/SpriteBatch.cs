namespace Stage.Graphics;

internal readonly record struct SpriteCorner(Vector3 Position, Color32 Color, Vector2 Uv);

/// <summary>
/// Gathers sprites that follow each other with one material and texture into one draw. Their corners are in the world.
/// </summary>
internal sealed class SpriteBatch
{
    /// <summary>Quads in one draw.</summary>
    public const int Most = 2048;
    private SpriteCorner[] corners = new SpriteCorner[256];
    private int count;

    public ReadOnlySpan<SpriteCorner> Corners => corners.AsSpan(0, count);
    public SceneMaterial? Material { get; private set; }
    public Texture? Texture { get; private set; }
    public bool IsEmpty => count == 0;

    /// <summary>Such a sprite can join those that wait.</summary>
    public bool Takes(SceneMaterial material, Texture texture) =>
        ReferenceEquals(material, Material) && ReferenceEquals(texture, Texture) && count < Most * 4;

    public void Begin(SceneMaterial? material, Texture? texture)
    {
        Material = material;
        Texture = texture;
        count = 0;
    }

    public void Add(ReadOnlySpan<SpriteCorner> quads)
    {
        if (count + quads.Length > corners.Length)
            Array.Resize(ref corners, (count + quads.Length) * 2);
        quads.CopyTo(corners.AsSpan(count));
        count += quads.Length;
    }
}
