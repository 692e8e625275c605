using System.Diagnostics;
using LuaRuntime;

namespace VQ.Lua;

/// <summary>
/// Gives a scene object the behaviour of a script table: its functions Start, Update, LateUpdate, OnTriggerEnter,
/// OnTriggerExit and OnDestroy, each called with the table first. They are looked up when attached and whenever the
/// component is enabled again.
/// </summary>
public class VQ_ObjectLuaBehaviour : ScriptComponent
{
    private LuaTable? _LuaTable;
    private LuaFunction? _StartLuaFunction;
    private LuaFunction? _UpdateLuaFunction;
    private LuaFunction? _OndDestroyFunction;
    private LuaFunction? _OnTriggerEnterFunction;
    private LuaFunction? _OnTriggerExitFunction;
    private LuaFunction? _LateUpdateLuaFunction;

    public string? TableName { get; set; }

    /// <summary>
    /// The object's name and the script that attached the table. Only set while behaviour statistics are on.
    /// </summary>
    public string? InitObjectName { get; private set; }
    public string? ScriptName { get; private set; }
    public bool isUse { get; set; }

    private bool HasTable => _LuaTable is { IsAlive: true };

    /// <summary>
    /// Attaches a table. Its Start runs before the component's first frame, so it does not run for a table that is
    /// attached later: call it yourself there.
    /// </summary>
    public void Attach(LuaTable table)
    {
        _LuaTable = table;
        isUse = true;
        TableName = table.RawGet("_NAME")?.ToString();
        table.RawSet("go", Owner);
        table.RawSet("transform", Node);
        LookUp();
        if (!StatSettings.EnableOLBStats)
            return;
        InitObjectName = Name;
        ScriptName = DebugUtil.OneLine(DebugUtil.GetLuaStack());
    }

    private void LookUp()
    {
        Renew(ref _StartLuaFunction, "Start");
        Renew(ref _UpdateLuaFunction, "Update");
        Renew(ref _OnTriggerEnterFunction, "OnTriggerEnter");
        Renew(ref _OnTriggerExitFunction, "OnTriggerExit");
        Renew(ref _LateUpdateLuaFunction, "LateUpdate");
        Renew(ref _OndDestroyFunction, "OnDestroy");
    }

    private void Renew(ref LuaFunction? function, string name)
    {
        function?.Dispose();
        function = _LuaTable!.GetFunction(name);
    }

    public bool CanUse() => isUse;

    /// <summary>Calls the table's OnDestroy and releases the table. The component can be attached again.</summary>
    public void OnDispose()
    {
        Relieve();
        isUse = HasTable;
    }

    public void Relieve()
    {
        Release(ref _StartLuaFunction);
        Release(ref _UpdateLuaFunction);
        Release(ref _LateUpdateLuaFunction);
        Release(ref _OnTriggerEnterFunction);
        Release(ref _OnTriggerExitFunction);
        // The fields are cleared first, because the function may call this method again or attach the next table.
        using LuaTable? table = _LuaTable;
        using LuaFunction? last = _OndDestroyFunction;
        _LuaTable = null;
        _OndDestroyFunction = null;
        if (table is { IsAlive: true })
            last?.Call(table);
    }

    private static void Release(ref LuaFunction? function)
    {
        function?.Dispose();
        function = null;
    }

    protected override void WhenEnabled()
    {
        if (HasTable)
            LookUp();
    }

    protected override void WhenStarted()
    {
        Trace("Create");
        if (!HasTable)
            return;
        Renew(ref _StartLuaFunction, "Start");
        _StartLuaFunction?.Call(_LuaTable);
        Release(ref _StartLuaFunction);
    }

    protected override void EachFrame()
    {
        if (_UpdateLuaFunction is not null && HasTable)
            OLBStats.OnUpdateOLB(this, SecondsFor(_UpdateLuaFunction));
    }

    protected override void EachLateFrame()
    {
        if (_LateUpdateLuaFunction is not null && HasTable)
            OLBStats.OnLateUpdateOLB(this, SecondsFor(_LateUpdateLuaFunction));
    }

    /// <summary>
    /// Calls the function and returns how many seconds it took. The stage's clock is too coarse for this: after some
    /// hours a float only resolves whole milliseconds. While the statistics are off, no clock is read.
    /// </summary>
    private float SecondsFor(LuaFunction function)
    {
        if (!StatSettings.EnableOLBStats)
        {
            function.Call(_LuaTable);
            return 0f;
        }
        long begin = Stopwatch.GetTimestamp();
        function.Call(_LuaTable);
        return (float)Stopwatch.GetElapsedTime(begin).TotalSeconds;
    }

    protected override void WhenTriggerEntered(Collider other)
    {
        if (HasTable)
            _OnTriggerEnterFunction?.Call(_LuaTable, other);
    }

    protected override void WhenTriggerLeft(Collider other)
    {
        if (HasTable)
            _OnTriggerExitFunction?.Call(_LuaTable, other);
    }

    protected override void WhenDestroyed()
    {
        Trace("Destroy");
        Relieve();
    }

    private void Trace(string what)
    {
        if (Util.IsEnableTraceLuaObjectLifeCycle())
            DebugLog.Error($"Lua Object {what}: {Name}=>\n{DebugUtil.GetLuaStack()}");
    }
}
