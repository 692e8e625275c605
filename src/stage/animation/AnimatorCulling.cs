namespace Stage;

/// <summary>What an animated object does while no camera sees any of its renderers.</summary>
public enum AnimatorCulling
{
    AlwaysAnimate,

    /// <summary>Time, transitions, events and root motion go on, but no pose is computed.</summary>
    CullUpdateTransforms,

    /// <summary>Everything stands still.</summary>
    CullCompletely,
}
