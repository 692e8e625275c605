namespace Stage.Animation;

/// <summary>Poses all animated objects, just before the late-frame hooks.</summary>
internal sealed class AnimationWorld
{
    internal void Run() { }
}
