using LuaRuntime;
using VQ.UI;

namespace VQ.Lua;

/// <summary>
/// A view implemented in Lua. It forwards every hook to the function of the same name in the script's table. Functions
/// are looked up on each event, except "Update" and "LateUpdate", which are cached when the table is attached.
/// </summary>
public partial class VQ_LuaBehaviour : VQ_ViewBase
{
    private LuaTable? _LuaTable;
    private LuaFunction? _UpdateLua;
    private LuaFunction? _LateUpdateLua;

    /// <summary>Attaches the script's table. The caller keeps ownership of it.</summary>
    public void Attach(string prefabName, LuaTable table)
    {
        _LuaTable = table;
        ReleaseUpdateFunctions();
        _UpdateLua = table.GetFunction("Update");
        _LateUpdateLua = table.GetFunction("LateUpdate");
    }

    public LuaTable? GetTable() => _LuaTable;

    protected override void EachFrame() => _UpdateLua?.Call(_LuaTable);

    protected override void EachLateFrame() => _LateUpdateLua?.Call(_LuaTable);

    protected override void WhenDestroyed()
    {
        ReleaseUpdateFunctions();
        CallScript("OnDestroy", _LuaTable);
        EndTasks();
    }

    private void ReleaseUpdateFunctions()
    {
        _UpdateLua?.Dispose();
        _LateUpdateLua?.Dispose();
        _UpdateLua = _LateUpdateLua = null;
    }

    public override void OnStarted() => CallScript("OnStarted", _LuaTable);

    public override void OnOpened() => CallScript("OnOpened", _LuaTable);

    public override void OnClosed() => CallScript("OnClosed", _LuaTable);

    public override void OnActiveChanged(bool result) => CallScript("OnActiveChanged", _LuaTable, result);

    public override string GetViewPrefabName() => InvokeScript("GetViewPrefabName") as string ?? "";

    public override SceneObject? GetViewPrefab()
    {
        object? prefab = InvokeScript("GetViewPrefab", _LuaTable);
        if (prefab is null)
            DebugLog.Error("GetViewPrefab");
        return prefab as SceneObject;
    }

    private LuaFunction? Find(string name) => _LuaTable?.GetFunction(name);

    /// <summary>Most hooks are optional, but a plain button is registered only for the sake of this one.</summary>
    private void Click<T>(SceneObject go, T button)
    {
        using LuaFunction? function = Find("OnButtonClick");
        if (function is null && _LuaTable is not null)
            DebugLog.Hint($"A button was clicked, but the table of {Name} has no function OnButtonClick.");
        function?.Call(go, button);
    }

    private object? InvokeScript(string name)
    {
        using LuaFunction? function = Find(name);
        return function?.Invoke<object?>();
    }

    private object? InvokeScript<T>(string name, T a)
    {
        using LuaFunction? function = Find(name);
        return function?.Invoke<T, object?>(a);
    }

    private void CallScript<T>(string name, T a)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a);
    }

    private void CallScript<T1, T2>(string name, T1 a, T2 b)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b);
    }

    private void CallScript<T1, T2, T3>(string name, T1 a, T2 b, T3 c)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b, c);
    }

    private void CallScript<T1, T2, T3, T4>(string name, T1 a, T2 b, T3 c, T4 d)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b, c, d);
    }

    private void CallScript<T1, T2, T3, T4, T5>(string name, T1 a, T2 b, T3 c, T4 d, T5 e)
    {
        using LuaFunction? function = Find(name);
        function?.Call(a, b, c, d, e);
    }
}
