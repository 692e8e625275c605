using LuaRuntime;

namespace VQ.Lua;

/// <summary>
/// A state machine driven by scripts. One table maps state names to numbers, and another holds the functions: for the
/// state "Idle" these are "Idle_Enter", "Idle_Update" and "Idle_Exit", each called with that table. Missing functions
/// are skipped.
/// </summary>
public class VQ_FMS : ScriptComponent
{
    private readonly record struct StateFunction(LuaFunction? Enter, LuaFunction? Update, LuaFunction? Exit)
    {
        public void Destroy()
        {
            Enter?.Dispose();
            Update?.Dispose();
            Exit?.Dispose();
        }
    }

    private LuaTable? _Implement;
    private readonly Dictionary<int, string> _StateMap = [];
    private readonly Dictionary<string, StateFunction> _StateLuaFunctionMap = [];

    public string? State { get; set; }
    public string? LastState { get; set; }
    public int StateValue { get; set; } = -1;
    public int LastStateValue { get; set; } = -1;

    /// <summary>Call this once per component: registering a state a second time throws.</summary>
    public void InitFMS(LuaTable enumTable, LuaTable implement)
    {
        _StateMap.Clear();
        _Implement = implement;
        foreach (var (key, value) in enumTable.ToDictionary())
        {
            string name = key.ToString()!;
            _StateMap.Add(Convert.ToInt32(value), name);
            _StateLuaFunctionMap.Add(
                name,
                new(
                    implement.GetFunction(name + "_Enter"),
                    implement.GetFunction(name + "_Update"),
                    implement.GetFunction(name + "_Exit")
                )
            );
        }
    }

    /// <summary>
    /// Leaves the current state and enters the new one, also when they are the same. An unknown number changes nothing.
    /// </summary>
    public void ChangeState(int newState)
    {
        if (!_StateMap.TryGetValue(newState, out string? name))
            return;
        LastState = State;
        LastStateValue = StateValue;
        Current.Exit?.Call(_Implement);
        State = name;
        StateValue = newState;
        Current.Enter?.Call(_Implement);
    }

    private StateFunction Current => State is null ? default : _StateLuaFunctionMap.GetValueOrDefault(State);

    protected override void EachFrame() => Current.Update?.Call(_Implement);

    protected override void WhenDestroyed()
    {
        foreach (StateFunction state in _StateLuaFunctionMap.Values)
            state.Destroy();
        _StateLuaFunctionMap.Clear();
    }
}
