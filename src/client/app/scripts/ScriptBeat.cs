using LuaRuntime;

namespace AppFrame;

/// <summary>
/// Raises the scripts' per-frame events and runs the Lua state's clean-up between frames. A script error in these
/// events is only logged: it tends to repeat every frame and would flood the analytics.
/// </summary>
public class ScriptBeat : ScriptComponent
{
    private sealed record ScriptEvent(LuaTable Table, LuaFunction Fire) : IDisposable
    {
        public static ScriptEvent? Named(LuaState? state, string name) =>
            state?.GetTable(name) is { } table && table.GetFunction("Fire") is { } fire ? new(table, fire) : null;

        public ScriptCall Begin() => Fire.Begin().With(Table);

        public void Dispose()
        {
            Table.Dispose();
            Fire.Dispose();
        }
    }

    private LuaState? state;
    private ScriptEvent? update;
    private ScriptEvent? lateUpdate;
    private ScriptEvent? fixedUpdate;

    /// <summary>The state must already be started, because its start scripts create the events.</summary>
    internal LuaState? State
    {
        set
        {
            state = value;
            update = ScriptEvent.Named(state, "UpdateBeat");
            lateUpdate = ScriptEvent.Named(state, "LateUpdateBeat");
            fixedUpdate = ScriptEvent.Named(state, "FixedUpdateBeat");
        }
    }

    protected override void EachFrame()
    {
        try
        {
            update?.Begin().With(Time.Delta).With(Time.UnscaledDelta).EndOrThrow();
        }
        finally
        {
            state?.ReleaseQueued();
        }
    }

    protected override void EachLateFrame()
    {
        try
        {
            lateUpdate?.Begin().EndOrThrow();
        }
        finally
        {
            state?.StepCollector();
        }
    }

    protected override void EachFixedStep() => fixedUpdate?.Begin().With(Time.FixedDelta).EndOrThrow();

    protected override void WhenDestroyed()
    {
        update?.Dispose();
        lateUpdate?.Dispose();
        fixedUpdate?.Dispose();
    }
}
