namespace Stage;

/// <summary>How a state of an <see cref="AnimationPlayer"/> combines with the others.</summary>
public enum AnimationBlend
{
    Blend,

    /// <summary>Adds the difference from the clip's first frame to the blended pose.</summary>
    Additive,
}
