namespace Stage;

public sealed class AnimationClip : StageObject;
