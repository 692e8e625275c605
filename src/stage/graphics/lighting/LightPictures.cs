namespace Stage.Graphics;

/// <summary>
/// The pictures that lights project, as the tiles of one texture. An object can then be lit through several of them.
/// </summary>
internal sealed class LightPictures(GraphicsWorld world)
{
    // lighting.glsl knows these three too.
    private const int Tiles = 4;
    private const int TileSize = 256;

    /// <summary>The texels around a picture that repeat its other side, so that no seams show.</summary>
    private const float Margin = 8f;

    private static readonly int Place = Shader.PropertyToId("_MainTex_ST");
    private static readonly int Sheet = Shader.PropertyToId("_LightPictures");

    private readonly (Texture? Picture, int Version)[] tiles = new (Texture?, int)[Tiles * Tiles];
    private RenderTexture? sheet;

    /// <summary>Returns the place of a light's picture, counted from 1, or 0 if it has none.</summary>
    public int TileOf(Light light) => light.Picture == null ? 0 : 1 + IndexOf(light.Picture);

    /// <summary>Changes the render target.</summary>
    public void Update()
    {
        FreeTiles();
        foreach (Light light in world.Lights)
            if (light.Picture != null)
                Update(light.Picture);
    }

    /// <summary>Forgets the pictures that no light projects any more, which also lets them be unloaded.</summary>
    private void FreeTiles()
    {
        uint inUse = 0;
        foreach (Light light in world.Lights)
            if (TileOf(light) is > 0 and int tile)
                inUse |= 1u << tile;
        for (int i = 0; i < tiles.Length; i++)
            if ((inUse >> i + 1 & 1) == 0)
                tiles[i] = default;
    }

    private void Update(Texture picture)
    {
        int index = IndexOf(picture);
        // What is drawn to a render texture does not change its version.
        if (index >= 0 && picture is not RenderTexture && tiles[index].Version == picture.Version)
            return;
        if (index < 0)
            index = IndexOf(null);
        if (index < 0)
            return;
        tiles[index] = (picture, picture.Version);
        if (sheet == null)
            sheet = new(Tiles * TileSize, Tiles * TileSize, 0, mipmaps: true)
            {
                Name = "LightPictures",
                FilterMode = FilterMode.Trilinear,
            };
        world.Commands.SetRenderTarget(sheet);
        world.Commands.SetViewport(new(index % Tiles * TileSize, index / Tiles * TileSize, TileSize, TileSize));
        const float Inner = TileSize - 2f * Margin;
        SceneMaterial copy = world.BuiltIn.Copy;
        copy.SetVector(Place, new(TileSize / Inner, TileSize / Inner, -Margin / Inner, -Margin / Inner));
        world.Commands.Blit(picture, null, copy);
        copy.SetVector(Place, new(1, 1, 0, 0));
        world.Globals.Values.Set(Sheet, sheet);
    }

    private int IndexOf(Texture? picture)
    {
        for (int i = 0; i < tiles.Length; i++)
            if (tiles[i].Picture == picture)
                return i;
        return -1;
    }
}
