namespace VQ.UI;

/// <summary>One occurrence of an inline sprite in an <see cref="AdvancedText"/>. Instances are pooled.</summary>
public class SpriteTagInfo
{
    /// <summary>The index at which the sprite's quad tag begins in the converted text.</summary>
    public int Index;

    /// <summary>The id of the sprite asset.</summary>
    public int Id;
    public string Tag = "";

    /// <summary>The corners in the text's local space, as of the text's last mesh rebuild.</summary>
    public Vector3[] Pos = new Vector3[4];
    public Vector2[] UVs = new Vector2[4];
}
