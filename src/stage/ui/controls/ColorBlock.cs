namespace Stage.UI;

/// <summary>The tints of a control's states.</summary>
public record struct ColorBlock()
{
    public static readonly ColorBlock Default = new();

    public Color NormalColor = Color.White;
    public Color HighlightedColor = new(0.96f, 0.96f, 0.96f);
    public Color PressedColor = new(0.78f, 0.78f, 0.78f);
    public Color SelectedColor = new(0.96f, 0.96f, 0.96f);
    public Color DisabledColor = new(0.78f, 0.78f, 0.78f, 0.5f);
    public float ColorMultiplier = 1f;

    /// <summary>The duration of a tint transition, in seconds.</summary>
    public float FadeDuration = 0.1f;
}
