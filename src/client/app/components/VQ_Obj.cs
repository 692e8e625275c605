using LuaRuntime;

namespace VQ.Lua;

/// <summary>Attaches a script table to a scene object and releases the table when the object is destroyed.</summary>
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
