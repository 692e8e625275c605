namespace VQ.UI;

/// <summary>One frame of an inline sprite. Everything except <see cref="Uv"/> is authoring data.</summary>
[Serializable]
public class SpriteInfor
{
    public int Id;
    public string Name = "";
    public Vector2 Pivot;
    public Rect Rect;
    public Sprite? Sprite;
    public string Tag = "";

    /// <summary>The texture coordinates of the top left, top right, bottom right and bottom left corners.</summary>
    public Vector2[] Uv = [];
}
