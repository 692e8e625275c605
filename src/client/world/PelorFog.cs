/// <summary>The scene's fog.</summary>
public class PelorFog : ScriptComponent;
