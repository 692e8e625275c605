/*
 * Carries four corner colours by value, so changing a field of a copy leaves the source as it was.
 */
using Stage;

namespace TextMesh;

/// <summary>The colours of each character's corners.</summary>
public struct VertexGradient(Color topLeft, Color topRight, Color bottomLeft, Color bottomRight)
{
    public VertexGradient(Color color)
        : this(color, color, color, color) { }

    /// <summary>
    /// A default or parameterless instance skips both constructors, leaving all four corners at the
    /// default of Color.
    /// </summary>
    public Color TopLeft = topLeft;
    public Color TopRight = topRight;
    public Color BottomLeft = bottomLeft;
    public Color BottomRight = bottomRight;
}
