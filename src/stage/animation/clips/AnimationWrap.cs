namespace Stage;

/// <summary>What a clip does when its time passes its end.</summary>
public enum AnimationWrap
{
    /// <summary>Inherits the mode: a state from its clip, a clip from its player. Otherwise it is Once.</summary>
    Default = 0,

    /// <summary>
    /// An <see cref="AnimationPlayer"/> stops the clip; an <see cref="Animator"/> holds its last pose.
    /// </summary>
    Once = 1,
    Clamp = Once,
    Loop = 2,
    PingPong = 4,

    /// <summary>Keeps playing the last pose.</summary>
    ClampForever = 8,
}
