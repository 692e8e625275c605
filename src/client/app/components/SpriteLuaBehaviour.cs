/// <summary>A component that scripts can name; it does nothing of its own.</summary>
public class SpriteLuaBehaviour : ScriptComponent;
