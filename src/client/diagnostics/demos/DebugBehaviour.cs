namespace FaceShaping;

/// <summary>A place for the face-shaping tools to attach to. It does nothing.</summary>
public class DebugBehaviour : ScriptComponent;
