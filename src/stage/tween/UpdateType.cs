namespace Tweening;

/// <summary>The phase of the frame in which a tween advances.</summary>
public enum UpdateType
{
    /// <summary>After the per-frame hooks and the routines.</summary>
    Normal,

    /// <summary>After animation and the late hooks.</summary>
    Late,

    /// <summary>In each fixed step, before the physics.</summary>
    Fixed,

    /// <summary>Only when code calls <see cref="Tweens.Step"/>.</summary>
    Manual,
}
