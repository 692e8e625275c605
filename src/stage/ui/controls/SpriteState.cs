namespace Stage.UI;

/// <summary>The sprites of a control's states; none shows the normal one.</summary>
public record struct SpriteState()
{
    public Sprite? HighlightedSprite, PressedSprite, SelectedSprite, DisabledSprite;
}
