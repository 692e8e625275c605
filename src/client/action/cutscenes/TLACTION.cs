namespace TimeLine;

/// <summary>What a cut-scene lets a player do. Scripts get it as an integer.</summary>
public enum TLACTION
{
    NONE = 0,
    IDEL = 1,
    APPRENTICING = 2,
}
