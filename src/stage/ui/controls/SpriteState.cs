namespace Stage.UI;

/// <summary>The sprites of a control's states; none shows the normal one.</summary>
public record struct SpriteState()
{
    public Sprite? HighlightedSprite;
    public Sprite? PressedSprite;
    public Sprite? SelectedSprite;
    public Sprite? DisabledSprite;
}
