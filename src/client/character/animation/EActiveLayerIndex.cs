/// <summary>What drives a character's body.</summary>
public enum EActiveLayerIndex
{
    /// <summary>The state machine alone.</summary>
    Base,

    /// <summary>A loose clip on the upper body, and on the legs as far as the character stands still.</summary>
    MixUpAndDown,

    /// <summary>A loose clip on the whole body.</summary>
    Full,
}
