using System.Collections;

namespace Stage;

/// <summary>
/// The base of all components with behaviour of their own. Only hooks that a class overrides cost time. Per frame:
/// started (once), fixed steps, each frame, routines, each late frame.
/// </summary>
public abstract class ScriptComponent : Behaviour
{
    private List<Routine>? routines;
    private List<TimedCall>? calls;

    internal bool HasStarted;
    internal HookIndices HookIndices;

    /// <summary>Called once, before the component's first frame or fixed step.</summary>
    protected internal virtual void WhenStarted() { }

    protected internal virtual void EachFixedStep() { }

    protected internal virtual void EachFrame() { }

    /// <summary>Called after all <see cref="EachFrame"/> hooks, routines, tweens and animations of the frame.</summary>
    protected internal virtual void EachLateFrame() { }

    /// <summary>The program was sent to the background (true) or came back.</summary>
    protected internal virtual void WhenPaused(bool paused) { }

    protected internal virtual void WhenFocused(bool focused) { }

    protected internal virtual void WhenQuitting() { }

    /// <summary>Another collider came into, stays in or left a trigger of this object.</summary>
    protected internal virtual void WhenTriggerEntered(Collider other) { }

    protected internal virtual void WhenTriggerStayed(Collider other) { }

    protected internal virtual void WhenTriggerLeft(Collider other) { }

    /// <summary>A renderer of this object came into the view of some camera, or left that of every one.</summary>
    protected internal virtual void WhenVisible() { }

    protected internal virtual void WhenInvisible() { }

    /// <summary>
    /// Called once a frame for immediate-mode drawing with <see cref="Gui"/>, which appears on top of everything.
    /// </summary>
    protected internal virtual void EachGuiPass() { }

    /// <summary>Debug drawing with <see cref="Gizmos"/>; runs only while that is switched on.</summary>
    protected internal virtual void EachGizmoPass() { }

    private protected override void Joined() => StageHost.Current.Frame.Join(this);

    private protected override void Left() => StageHost.Current.Frame.Leave(this);

    /// <summary>
    /// Starts a coroutine. It runs to its first yield inside this call, and continues until the component is destroyed
    /// or its object deactivated. It may yield null (next frame), <see cref="WaitForSeconds"/>,
    /// <see cref="WaitForEndOfFrame"/>, an <see cref="AsyncOperation"/>, another routine or an enumerator.
    /// </summary>
    public Routine StartRoutine(IEnumerator steps) =>
        Start(new Routine(this, steps ?? throw new ArgumentNullException(nameof(steps)), null));

    /// <summary>
    /// Starts a coroutine by method name, so that <see cref="StopRoutine(string)"/> can stop it by that name.
    /// </summary>
    public Routine StartRoutine(string method, object? argument = null) =>
        Messages.Call(this, method, argument) is IEnumerator steps
            ? Start(new Routine(this, steps, method))
            : throw new ArgumentException($"{GetType().Name}.{method} gives no steps to run.");

    private Routine Start(Routine routine)
    {
        (routines ??= []).Add(routine);
        if (IsDestroyed)
            routine.Stop();
        else
            StageHost.Current.Routines.Start(routine);
        return routine;
    }

    public void StopRoutine(Routine? routine) => routine?.Stop();

    public void StopRoutine(string method) => StopRoutines(routine => routine.Method == method);

    public void StopAllRoutines() => StopRoutines(static _ => true);

    private void StopRoutines(Predicate<Routine> chosen)
    {
        if (routines is not { Count: > 0 })
            return;
        foreach (Routine routine in routines.FindAll(chosen))
            routine.Stop();
    }

    internal void Ended(Routine routine) => routines?.Remove(routine);

    /// <summary>
    /// Calls a method of this component by name after a delay in game time, even if it is disabled by then.
    /// </summary>
    public void Invoke(string method, float delay) => InvokeRepeating(method, delay, 0f);

    /// <summary>Like <see cref="Invoke"/>, but repeats. A <paramref name="period"/> of 0 calls once.</summary>
    public void InvokeRepeating(string method, float delay, float period)
    {
        TimedCall call = new(this, method, Time.NowAsDouble + delay, period);
        (calls ??= []).RemoveAll(static old => old.IsOver);
        calls.Add(call);
        StageHost.Current.Routines.Add(call);
    }

    public void CancelInvoke() => calls?.ForEach(static call => call.Cancel());

    public void CancelInvoke(string method) =>
        calls?.FindAll(call => call.Method == method).ForEach(static call => call.Cancel());

    public bool IsInvoking() => calls?.Exists(static call => !call.IsOver) == true;

    public bool IsInvoking(string method) => calls?.Exists(call => call.Method == method && !call.IsOver) == true;

    /// <summary>
    /// Deactivating an object stops its routines, even if it is activated again within the same frame.
    /// </summary>
    internal override void WhenObjectSwitched(bool on)
    {
        if (!on)
            StopAllRoutines();
        Refresh();
    }

    internal override void Retire()
    {
        StopAllRoutines();
        base.Retire();
    }
}
