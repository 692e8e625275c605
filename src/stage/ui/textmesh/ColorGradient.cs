using Stage;

namespace TextMesh;

public enum ColorMode
{
    Single,
    HorizontalGradient,
    VerticalGradient,
    FourCornersGradient,
}

/// <summary>A reusable asset with the corner colours of a text gradient.</summary>
public sealed class ColorGradient : DataAsset
{
    public ColorMode Mode { get; set; } = ColorMode.FourCornersGradient;
    public Color TopLeft { get; set; } = Color.White;
    public Color TopRight { get; set; } = Color.White;
    public Color BottomLeft { get; set; } = Color.White;
    public Color BottomRight { get; set; } = Color.White;

    /// <summary>The four corner colours that result from the mode.</summary>
    internal VertexGradient Corners =>
        Mode switch
        {
            ColorMode.Single => new(TopLeft),
            ColorMode.HorizontalGradient => new(TopLeft, TopRight, TopLeft, TopRight),
            ColorMode.VerticalGradient => new(TopLeft, TopLeft, BottomLeft, BottomLeft),
            _ => new(TopLeft, TopRight, BottomLeft, BottomRight),
        };
}
