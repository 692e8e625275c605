namespace VQ.UI;

/// <summary>A sheet of inline sprites: one texture with a grid of square cells, and the named groups in it.</summary>
public class SpriteAsset : DataAsset
{
    /// <summary>The width of a cell in pixels.</summary>
    public int Width = 94;

    /// <summary>The number of cells per row.</summary>
    public int RowAmount = 21;

    /// <summary>The number by which markup refers to this asset.</summary>
    public int Id;

    /// <summary>Switches off the animation of all groups.</summary>
    public bool IsStatic;
    public Texture? TexSource;
    public List<SpriteInforGroup> ListSpriteGroup = [];
}
