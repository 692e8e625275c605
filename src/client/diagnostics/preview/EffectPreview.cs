/// <summary>Marks an object whose effect is being previewed. It does nothing.</summary>
public class EffectPreview : ScriptComponent;
