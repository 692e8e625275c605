namespace TimeLine;

/// <summary>Which player of a cut-scene a clip is about. Scripts get it as an integer.</summary>
public enum TLPLAYERSTATUS
{
    NONE = 0,
    PUPIL = 1,
    MASTER = 2,
}
