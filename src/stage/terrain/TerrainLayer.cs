namespace Stage;

/// <summary>One kind of ground on a terrain, such as grass, a road or rock.</summary>
[Serializable]
public sealed class TerrainLayer
{
    /// <summary>Multiplies the texture, or is the ground's colour if there is no texture.</summary>
    public Color Color = Color.White;
    public Texture? Texture;

    /// <summary>The texture repeats after this many metres.</summary>
    public float Tile = 4f;

    /// <summary>The layer covers unpainted ground that is steeper than this, in degrees.</summary>
    public float Steeper = 90f;
}
