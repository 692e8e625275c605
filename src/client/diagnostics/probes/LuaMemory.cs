/// <summary>Does nothing. It exists so that scenes which carry it still load.</summary>
public class LuaMemory : ScriptComponent;
