namespace Stage;

public sealed class AudioClip : StageObject;
