namespace Stage;

/// <summary>The text style of immediate-mode controls.</summary>
public sealed record GuiStyle
{
    public int FontSize { get; init; } = 16;
    public Color TextColor { get; init; } = Color.White;
    public TextAnchor Alignment { get; init; } = TextAnchor.UpperLeft;
}
