using LuaRuntime;

namespace AppFrame;

/// <summary>Carries every frame into the scripts, and lets the script state clean up between them.</summary>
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
        update?.Call(Time.Delta, Time.UnscaledDelta);
        state?.ReleaseQueued();
    }

    protected override void EachLateFrame()
    {
        lateUpdate?.Call();
        state?.StepCollector();
    }

    protected override void EachFixedStep() => fixedUpdate?.Call(Time.FixedDelta);

    protected override void WhenDestroyed()
    {
        update?.Dispose();
        lateUpdate?.Dispose();
        fixedUpdate?.Dispose();
    }
}
