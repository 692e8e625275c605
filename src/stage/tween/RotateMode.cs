namespace Tweening;

public enum RotateMode
{
    /// <summary>The shortest way round.</summary>
    Fast,

    /// <summary>Angle by angle, so 0 to 360 turns once.</summary>
    FastBeyond360,

    /// <summary>Turns by the angles, about the world's axes.</summary>
    WorldAxisAdd,

    /// <summary>Turns by the angles, about the object's own axes.</summary>
    LocalAxisAdd,
}
