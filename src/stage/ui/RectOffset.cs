/*
 * Holds whole-number margins and grows or shrinks a rectangle by them.
 */
namespace Stage;

/// <summary>Distances from the four edges of a rectangle.</summary>
[Serializable]
public sealed class RectOffset
{
    public RectOffset() { }

    public RectOffset(int left, int right, int top, int bottom)
    {
        Left = left;
        Right = right;
        Top = top;
        Bottom = bottom;
    }

    public int Left { get; set; }
    public int Right { get; set; }
    public int Top { get; set; }
    public int Bottom { get; set; }
    public int Horizontal => Left + Right;
    public int Vertical => Top + Bottom;

    /// <summary>
    /// Y points up, so the bottom margin moves the origin. Margins of left 2, right 3, top 4 and
    /// bottom 5 turn 10,10 sized 20 by 20 into 8,5 sized 25 by 29.
    /// </summary>
    public Rect Add(Rect rect) => new(rect.X - Left, rect.Y - Bottom, rect.Width + Horizontal, rect.Height + Vertical);

    public Rect Remove(Rect rect) =>
        new(rect.X + Left, rect.Y + Bottom, rect.Width - Horizontal, rect.Height - Vertical);

    public override string ToString() => $"RectOffset (l:{Left} r:{Right} t:{Top} b:{Bottom})";
}
