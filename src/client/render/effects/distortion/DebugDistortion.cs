namespace Distortion;

/// <summary>A marker that templates may carry. It has no behaviour.</summary>
public sealed class DebugDistortion : ScriptComponent;
