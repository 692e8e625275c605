/*
 * Logs one error line when the action is done in and another when it is done out, and keeps no
 * state.
 */
namespace AreaTrigger;

/// <summary>An area trigger's action that only logs.</summary>
[ActionType(EActionType.Demo)]
public class ActionDemo : ActionBase
{
    /// <summary>
    /// The same value as in the attribute above; change both together.
    /// </summary>
    public ActionDemo() => m_Type = EActionType.Demo;

    public override void DoInAction() => DebugLog.Error("DoInAction -------------------");

    public override void DoOutAction() => DebugLog.Error("DoOutAction -------------------");
}
