using LuaRuntime;
using VQ.UI;

namespace VQ.Lua;

/// <summary>
/// The view of a script: hands every hook to the function of the same name in the script's table. Event functions are
/// looked up at each event, so a script may change them at any time; "Update" and "LateUpdate" only when the table is
/// attached.
/// </summary>
public partial class VQ_LuaBehaviour : VQ_ViewBase
{
    private LuaTable? _LuaTable;
    private LuaFunction? _UpdateLua;
    private LuaFunction? _LateUpdateLua;

    /// <summary>The table stays the caller's.</summary>
    public void Attach(string prefabName, LuaTable table)
    {
        _LuaTable = table;
        ReleaseBeats();
        _UpdateLua = table.GetFunction("Update");
        _LateUpdateLua = table.GetFunction("LateUpdate");
    }

    public LuaTable? GetTable() => _LuaTable;

    protected override void EachFrame() => _UpdateLua?.Call(_LuaTable);

    protected override void EachLateFrame() => _LateUpdateLua?.Call(_LuaTable);

    protected override void WhenDestroyed()
    {
        ReleaseBeats();
        Tell("OnDestroy", _LuaTable);
        EndTasks();
    }

    private void ReleaseBeats()
    {
        _UpdateLua?.Dispose();
        _LateUpdateLua?.Dispose();
        _UpdateLua = _LateUpdateLua = null;
    }

    public override void OnStarted() => Tell("OnStarted", _LuaTable);

    public override void OnOpened() => Tell("OnOpened", _LuaTable);

    public override void OnClosed() => Tell("OnClosed", _LuaTable);

    public override void OnActiveChanged(bool result) => Tell("OnActiveChanged", _LuaTable, result);

    public override string GetViewPrefabName() => Ask("GetViewPrefabName") as string ?? "";

    public override SceneObject? GetViewPrefab()
    {
        object? prefab = Ask("GetViewPrefab", _LuaTable);
        if (prefab is null)
            DebugLog.Error("GetViewPrefab");
        return prefab as SceneObject;
    }

    private LuaFunction? Find(string name) => _LuaTable?.GetFunction(name);

    private object? Ask(string name)
    {
        using LuaFunction? function = Find(name);
        return function?.Invoke<object?>();
    }

    private object? Ask<T>(string name, T a)
    {
        using LuaFunction? function = Find(name);
        return function?.Invoke<T, object?>(a);
    }

    private void Tell<T>(string name, T a)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a);
    }

    private void Tell<T1, T2>(string name, T1 a, T2 b)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b);
    }

    private void Tell<T1, T2, T3>(string name, T1 a, T2 b, T3 c)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b, c);
    }

    private void Tell<T1, T2, T3, T4>(string name, T1 a, T2 b, T3 c, T4 d)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b, c, d);
    }

    private void Tell<T1, T2, T3, T4, T5>(string name, T1 a, T2 b, T3 c, T4 d, T5 e)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b, c, d, e);
    }
}
