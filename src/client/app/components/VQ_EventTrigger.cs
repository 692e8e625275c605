using LuaRuntime;
using Stage.UIEvents;

namespace VQ.Lua;

/// <summary>
/// Calls a script table's function "OnEvent" for the pointer and selection events that the table names in
/// "triggersMap".
/// </summary>
public class VQ_EventTrigger : ScriptComponent
{
    private LuaTable? _LuaTable;
    private LuaFunction? _OnEventFunction;
    private EventTrigger? _EventTrigger;

    /// <summary>
    /// Replaces all entries of this object's event trigger. If it has no event trigger, nothing is forwarded.
    /// </summary>
    public void Attach(LuaTable table)
    {
        _LuaTable = table;
        using LuaTable kinds =
            table["triggersMap"] as LuaTable ?? throw new ArgumentException("The table has no \"triggersMap\".");
        _OnEventFunction?.Dispose();
        _OnEventFunction = table.GetFunction("OnEvent");
        _EventTrigger = GetComponent<EventTrigger>();
        if (_EventTrigger == null)
            return;
        _EventTrigger.Triggers.Clear();
        foreach (object key in kinds.ToDictionary().Keys)
        {
            EventKind kind = key as EventKind? ?? (EventKind)Convert.ToInt32(key);
            EventTrigger.Entry entry = new() { Kind = kind };
            entry.Callback.AddListener(data => _OnEventFunction?.Call(_LuaTable, kind, data));
            _EventTrigger.Triggers.Add(entry);
        }
    }
}
