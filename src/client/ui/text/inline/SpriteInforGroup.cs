namespace VQ.UI;

/// <summary>One inline sprite that markup can name, optionally animated over consecutive cells.</summary>
[Serializable]
public class SpriteInforGroup
{
    public string Tag = "";

    /// <summary>The frames. Only the first is read; the shader finds the others from the grid.</summary>
    public List<SpriteInfor> ListSpriteInfor = [];

    /// <summary>The side of the sprite in the text, in the same units as the font size.</summary>
    public float Size = 24f;

    /// <summary>The number of animation frames.</summary>
    public int CellAmount;

    /// <summary>Frames per second.</summary>
    public int Speed;
}
