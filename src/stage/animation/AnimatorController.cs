namespace Stage;

public sealed class AnimatorController : StageObject;
