/// <summary>
/// Holds a map's ID texture. Its alpha is the terrain ID and its blue the area ID, each from 0 to 5 in steps of a
/// fifth.
/// </summary>
public partial class TerrainHeightConfig : ScriptComponent
{
    private const float HighestId = 5f;

    [PerHost]
    private static TerrainHeightConfig? m_instance;

    public Texture2D? texture2d;

    /// <summary>The side of the square that the texture covers, from the world's origin along x and z.</summary>
    public float size = 512f;

    /// <summary>Scenes may set this, but it has no effect.</summary>
    public int offsetY;

    /// <summary>The one that was created last, or null if that has been destroyed.</summary>
    public static TerrainHeightConfig? Instance => m_instance;

    public void GetTerrainHeigh(float x, float z, out int id, out int areaId)
    {
        Color color = GetColorByPixel(x, z);
        id = Round(color.A * HighestId);
        areaId = Round(color.B * HighestId);
    }

    /// <summary>Returns the nearest pixel, or opaque black if there is no texture.</summary>
    public Color GetColorByPixel(float x, float z) =>
        texture2d == null
            ? Color.Black
            : texture2d.GetPixel(Round(x / size * texture2d.Width), Round(z / size * texture2d.Height));

    public Color GetColorByUV(float x, float z) =>
        texture2d == null ? Color.Black : texture2d.GetPixelBilinear(x / size, z / size);

    protected override void WhenCreated()
    {
        m_instance = this;
        if (texture2d == null)
            DebugLog.Warn("Doesn't have any Texture2d In MapConfig, Please Check.");
    }

    protected override void WhenDestroyed()
    {
        if (ReferenceEquals(m_instance, this))
            m_instance = null;
    }

    private static int Round(float value) => (int)MathF.Round(value);
}
