namespace Stage;

/// <summary>A clip of a state machine and the clip that plays instead. A null replacement plays the original.</summary>
public struct ClipOverride(AnimationClip? original, AnimationClip? replacement)
{
    public AnimationClip? Original = original;
    public AnimationClip? Replacement = replacement;
}
