namespace Tweening;

public enum RotateMode
{
    /// <summary>Takes the shortest rotation.</summary>
    Fast,

    /// <summary>Interpolates each Euler angle, so 0 to 360 is one full turn.</summary>
    FastBeyond360,

    /// <summary>Turns by the angles, about the world's axes.</summary>
    WorldAxisAdd,

    /// <summary>Turns by the angles, about the object's own axes.</summary>
    LocalAxisAdd,
}
