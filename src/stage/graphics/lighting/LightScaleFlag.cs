namespace Stage;

/// <summary>Makes the object's scale stretch the range of its point or spot light.</summary>
public sealed class LightScaleFlag : ScriptComponent;
