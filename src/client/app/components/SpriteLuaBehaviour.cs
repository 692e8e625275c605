/// <summary>An empty component that exists so that scripts can add it by name.</summary>
public class SpriteLuaBehaviour : ScriptComponent;
