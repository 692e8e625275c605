using System.Collections;
using Stage;
using static LuaRuntime.Script;

namespace LuaRuntime;

/// <summary>
/// Lets scripts run functions over several frames. The start scripts build "StartRoutine", "Wait" and the like on this.
/// </summary>
public static class ScriptRoutines
{
    /// <summary>The routines of scripts run on this component, and end with it.</summary>
    public static void Register(LuaState state, ScriptComponent component)
    {
        ScriptRegistry r = new(state);
        r.BeginModule(nameof(LuaRuntime));
        r.BeginLibrary("Routines");
        r.Function(
            "Start",
            s =>
            {
                LuaFunction resume = Need<LuaFunction>(s, 1);
                state.Held.SetPlace(resume.Reference, ScriptWatch.PlaceOf(s, 2));
                return Give(s, component.StartRoutine(Steps(resume)));
            }
        );
        r.Function("Stop", s => Done(() => component.StopRoutine(Check<Routine?>(s, 1))));
        r.Function("Seconds", s => Give(s, new WaitForSeconds(Check<float>(s, 1))));
        r.Function("RealSeconds", s => Give(s, new WaitForRealSeconds(Check<float>(s, 1))));
        r.Function("EndOfFrame", s => Give(s, new WaitForEndOfFrame()));
        r.Function("FixedStep", s => Give(s, new WaitForFixedStep()));
        r.EndLibrary();
        ScriptWatch.Register(state);
        r.EndModule();
    }

    /// <summary>
    /// The function returns whether there is more to do and what to wait for. A script error ends the routine.
    /// </summary>
    private static IEnumerator Steps(LuaFunction resume)
    {
        using (resume)
            while (resume.CallAll() is [true, .. var wait])
                yield return wait.FirstOrDefault();
    }
}
