using Stage;

namespace TextMesh;

public enum ColorMode { Single, HorizontalGradient, VerticalGradient, FourCornersGradient }

/// <summary>Colours that text takes from corner to corner.</summary>
public sealed class ColorGradient : DataAsset
{
    public ColorMode Mode { get; set; } = ColorMode.FourCornersGradient;
    public Color TopLeft { get; set; } = Color.White;
    public Color TopRight { get; set; } = Color.White;
    public Color BottomLeft { get; set; } = Color.White;
    public Color BottomRight { get; set; } = Color.White;
}
