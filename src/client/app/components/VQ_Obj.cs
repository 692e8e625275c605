using LuaRuntime;

namespace VQ.Lua;

/// <summary>Keeps a script table with a scene object, and lets go of it with the object.</summary>
public class VQ_Obj : ScriptComponent
{
    private LuaTable? _LuaTable;

    public void Attach(LuaTable table) => _LuaTable = table;

    public LuaTable? GetLua()
    {
        if (_LuaTable is not { IsAlive: true })
            DebugLog.Error(" LuaTable is null ");
        return _LuaTable;
    }

    protected override void WhenDestroyed() => _LuaTable?.Dispose();
}
