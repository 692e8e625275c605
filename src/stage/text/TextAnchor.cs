namespace Stage;

/// <summary>The alignment within a rectangle, numbered row by row from the upper left.</summary>
public enum TextAnchor
{
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
}

[Flags]
public enum FontStyle
{
    Normal = 0,
    Bold = 1,
    Italic = 2,
    BoldAndItalic = 3,
}

public enum HorizontalWrap
{
    Wrap,
    Overflow,
}

public enum VerticalWrap
{
    Truncate,
    Overflow,
}
