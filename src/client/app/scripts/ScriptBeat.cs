using LuaRuntime;

namespace AppFrame;

/// <summary>
/// Carries every frame into the scripts, and lets the script state clean up between them. A script error in a beat goes
/// to the log only: it tends to come again in every frame, which the analytics must not hear.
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

    /// <summary>The state must have been started: its start scripts make the events.</summary>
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
