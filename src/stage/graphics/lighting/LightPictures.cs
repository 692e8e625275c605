namespace Stage.Graphics;

/// <summary>
/// The pictures that lights project, as the tiles of one texture. An object can then be lit through several of them.
/// </summary>
internal sealed class LightPictures(GraphicsWorld world)
{
    /// <summary>The number of tiles each way; lighting.glsl knows it too.</summary>
    private const int Tiles = 4;
    private const int TileSize = 256;
    private static readonly int Sheet = Shader.PropertyToId("_LightPictures");

    private readonly List<(Texture Picture, int Version)> tiles = [];
    private RenderTexture? sheet;

    /// <summary>Returns the place of a light's picture, counted from 1, or 0 if it has none.</summary>
    public int TileOf(Light light) => light.Picture == null ? 0 : 1 + IndexOf(light.Picture);

    public bool IsEmpty => tiles.Count == 0;

    /// <summary>Call this before a frame's first camera, because it changes the render target.</summary>
    public void Update()
    {
        foreach (Light light in world.Lights)
            if (light.Picture != null)
                Update(light.Picture);
    }

    private void Update(Texture picture)
    {
        int index = IndexOf(picture);
        if (index >= 0 && picture is not RenderTexture && tiles[index].Version == picture.Version)
            return;
        if (index < 0)
            index = tiles.FindIndex(tile => !IsProjected(tile.Picture));
        if (index < 0 && tiles.Count == Tiles * Tiles)
            return;
        if (index < 0)
        {
            index = tiles.Count;
            tiles.Add(default);
        }
        tiles[index] = (picture, picture.Version);
        if (sheet == null)
            sheet = new(Tiles * TileSize, Tiles * TileSize, 0) { Name = "LightPictures" };
        world.Commands.SetRenderTarget(sheet);
        world.Commands.SetViewport(new(index % Tiles * TileSize, index / Tiles * TileSize, TileSize, TileSize));
        world.Commands.Blit(picture, null);
        world.Globals.Values.Set(Sheet, sheet);
    }

    private int IndexOf(Texture picture)
    {
        for (int i = 0; i < tiles.Count; i++)
            if (tiles[i].Picture == picture)
                return i;
        return -1;
    }

    private bool IsProjected(Texture picture) =>
        picture != null && world.Lights.Exists(light => light.Picture == picture);
}
