using LuaRuntime;

namespace AppFrame;

/// <summary>Carries every frame into the scripts, and lets the script state clean up between them. A script error in a beat goes
/// to the log only: it tends to come again in every frame, which the analytics must not hear.</summary>
public class ScriptBeat : ScriptComponent
{
    private LuaState? state;
    private LuaFunction? update, lateUpdate, fixedUpdate;

    /// <summary>The state must have been started: its start scripts hold the functions that the beat calls.</summary>
    internal LuaState? State
    {
        set
        {
            state = value;
            update = state?.GetFunction("Update");
            lateUpdate = state?.GetFunction("LateUpdate");
            fixedUpdate = state?.GetFunction("FixedUpdate");
        }
    }

    protected override void EachFrame()
    {
        try { update?.Begin().With(Time.Delta).With(Time.UnscaledDelta).EndOrThrow(); }
        finally { state?.ReleaseQueued(); }
    }

    protected override void EachLateFrame()
    {
        try { lateUpdate?.Begin().EndOrThrow(); }
        finally { state?.StepCollector(); }
    }

    protected override void EachFixedStep() => fixedUpdate?.Begin().With(Time.FixedDelta).EndOrThrow();

    protected override void WhenDestroyed()
    {
        update?.Dispose();
        lateUpdate?.Dispose();
        fixedUpdate?.Dispose();
    }
}
