/// <summary>Marks an object as a zone.</summary>
public class Zone : ScriptComponent;
