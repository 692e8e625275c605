namespace Stage;

/// <summary>A state machine that is another one with some clips replaced. Changes apply to running animators.</summary>
public sealed class AnimatorOverrideController : AnimatorController
{
    private readonly Dictionary<AnimationClip, AnimationClip?> replacements = [];

    public AnimatorOverrideController() { }

    public AnimatorOverrideController(AnimatorController? controller) => Base = controller;

    /// <summary>The controller whose clips are replaced. If it has overrides itself, ours take precedence.</summary>
    public AnimatorController? Base
    {
        get;
        set
        {
            for (
                var below = value as AnimatorOverrideController;
                !ReferenceEquals(below, null);
                below = below.Base as AnimatorOverrideController
            )
                if (ReferenceEquals(below, this))
                    throw new ArgumentException($"{Name} cannot override itself.");
            field = value;
        }
    }

    /// <summary>
    /// One pair for each clip of the state machine, in authored order. Assigning applies the given pairs and leaves the
    /// other clips as they are.
    /// </summary>
    public ClipOverride[] Overrides
    {
        get => [.. OriginalClips.Select(clip => new ClipOverride(clip, replacements.GetValueOrDefault(clip)))];
        set
        {
            foreach (ClipOverride pair in value)
                if (pair.Original != null)
                    replacements[pair.Original] = pair.Replacement;
        }
    }

    /// <summary>
    /// The clip that plays for the first original of that name. Unknown names give null and are ignored.
    /// </summary>
    public AnimationClip? this[string name]
    {
        get => ClipFor(Named(name));
        set => Overrides = [new(Named(name), value)];
    }

    internal override AnimatorController Definition => Base == null ? this : Base.Definition;

    internal override AnimationClip? ClipFor(AnimationClip? original)
    {
        if (original != null && replacements.TryGetValue(original, out var replacement) && replacement != null)
            return replacement;
        return Base == null ? original : Base.ClipFor(original);
    }

    private AnimationClip? Named(string name) => OriginalClips.FirstOrDefault(clip => clip.Name == name);
}
