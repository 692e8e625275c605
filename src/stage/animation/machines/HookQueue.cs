namespace Stage.Animation;

internal enum HookKind
{
    MachineEntered,
    StateEntered,
    StateUpdated,
    StateExited,
    StateMoved,
    StateIk,
    MachineExited,
}

/// <summary>
/// Holds back the calls of state hooks until an update is complete, so that hooks may change anything.
/// </summary>
internal sealed class HookQueue(StateMachine machine)
{
    private readonly Queue<(StateHook Hook, HookKind Kind, AnimatorStateInfo State, int Layer)> calls = [];

    public void Add(StateHook[] hooks, HookKind kind, AnimatorStateInfo state, int layer)
    {
        foreach (StateHook hook in hooks)
            calls.Enqueue((hook, kind, state, layer));
    }

    /// <summary>Makes the queued calls. Calls that the hooks cause wait for the next update.</summary>
    public void Raise(Animator animator)
    {
        for (int left = calls.Count; left > 0 && calls.TryDequeue(out var call); left--)
            try
            {
                Call(call.Hook, call.Kind, animator, call.State, call.Layer);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error, animator);
            }
    }

    private void Call(StateHook hook, HookKind kind, Animator animator, AnimatorStateInfo state, int layer)
    {
        switch (kind)
        {
            case HookKind.MachineEntered:
                hook.WhenMachineEntered(animator, Animator.StringToHash(machine.GetLayerName(layer)), machine);
                break;
            case HookKind.StateEntered:
                hook.WhenStateEntered(animator, state, layer, machine);
                break;
            case HookKind.StateUpdated:
                hook.WhenStateUpdated(animator, state, layer, machine);
                break;
            case HookKind.StateExited:
                hook.WhenStateExited(animator, state, layer, machine);
                break;
            case HookKind.StateMoved:
                hook.WhenStateMoved(animator, state, layer, machine);
                break;
            case HookKind.StateIk:
                hook.WhenStateIk(animator, state, layer, machine);
                break;
            case HookKind.MachineExited:
                hook.WhenMachineExited(animator, Animator.StringToHash(machine.GetLayerName(layer)), machine);
                break;
        }
    }
}
