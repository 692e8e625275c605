namespace Stage;

/// <summary>A snapshot of a playing state. All values are zero if there is no such state.</summary>
public readonly struct AnimatorStateInfo
{
    public int ShortNameHash { get; internal init; }

    /// <summary>The hash of "Layer.State".</summary>
    public int FullPathHash { get; internal init; }
    public int TagHash { get; internal init; }

    /// <summary>The time in lengths of the clip. It keeps growing: the whole part counts the loops.</summary>
    public float NormalizedTime { get; internal init; }

    /// <summary>The seconds that one pass takes at the state's own speed.</summary>
    public float Length { get; internal init; }
    public float Speed { get; internal init; }
    public bool Loop { get; internal init; }

    /// <summary>Accepts the state's bare name or "Layer.State".</summary>
    public bool IsName(string name) =>
        Animator.StringToHash(name) is not 0 and var hash && (hash == ShortNameHash || hash == FullPathHash);

    public bool IsTag(string tag) => Animator.StringToHash(tag) == TagHash;
}
