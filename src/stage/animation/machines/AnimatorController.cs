using Stage.Animation;

namespace Stage;

/// <summary>
/// The asset that describes a state machine: its parameters, and its layers of states and transitions.
/// </summary>
public class AnimatorController : StageObject
{
    [Authored]
    internal AnimatorParameter[] Parameters = [];

    [Authored]
    internal LayerDefinition[] Layers = [];

    /// <summary>The clips that the states play, each once, in authored order.</summary>
    public AnimationClip[] AnimationClips => [.. OriginalClips.Select(ClipFor).Where(clip => clip != null).Distinct()!];

    /// <summary>The controller that has the layers and parameters: this one, or the one that it overrides.</summary>
    internal virtual AnimatorController Definition => this;

    private protected IEnumerable<AnimationClip> OriginalClips =>
        Definition
            .Layers.SelectMany(layer => layer.States, (_, state) => state.Clip)
            .Where(clip => clip != null)
            .Distinct()!;

    /// <summary>Returns the clip that plays in place of a clip of the definition.</summary>
    internal virtual AnimationClip? ClipFor(AnimationClip? original) => original;
}
