namespace Stage.UI;

/// <summary>The sprites for a control's states. A null sprite leaves the normal one.</summary>
public record struct SpriteState()
{
    public Sprite? HighlightedSprite;
    public Sprite? PressedSprite;
    public Sprite? SelectedSprite;
    public Sprite? DisabledSprite;
}
