/// <summary>Marks a ball in a test scene. It does nothing.</summary>
public class Ball : ScriptComponent;
