namespace Stage;

/// <summary>A snapshot of a cross-fade between two states. All values are zero if none is running.</summary>
public readonly struct AnimatorTransitionInfo
{
    /// <summary>The hash of "From -> To".</summary>
    public int NameHash { get; internal init; }

    /// <summary>The hash of "Layer.From -> Layer.To".</summary>
    public int FullPathHash { get; internal init; }

    /// <summary>The hash of the name that the transition has in its controller.</summary>
    public int UserNameHash { get; internal init; }

    /// <summary>The duration in seconds.</summary>
    public float Duration { get; internal init; }

    /// <summary>The progress from 0 to 1.</summary>
    public float NormalizedTime { get; internal init; }

    /// <summary>True if it is a transition that may start from any state.</summary>
    public bool AnyState { get; internal init; }

    public bool IsName(string name) =>
        Animator.StringToHash(name) is not 0 and var hash && (hash == NameHash || hash == FullPathHash);

    public bool IsUserName(string name) => Animator.StringToHash(name) == UserNameHash;
}
