namespace Stage;

// Kinds of asset that can be asked for, though nothing plays them yet.
public sealed class AudioClip : StageObject;
public sealed class AnimationClip : StageObject;
public sealed class AnimatorController : StageObject;
