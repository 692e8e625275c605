namespace QualityX;

/// <summary>The global quality tier. A lower number is better quality.</summary>
public enum QualityXLevel
{
    NONE = -1,
    SUPER = 0,
    HIGH = 1,
    MID = 2,
    LOW = 3,
}
