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
    internal HookPlaces Places;

    /// <summary>Once, before the first frame or fixed step in which the component takes part.</summary>
    protected internal virtual void WhenStarted() { }

    protected internal virtual void EachFixedStep() { }

    protected internal virtual void EachFrame() { }

    /// <summary>After all <see cref="EachFrame"/>, routines, tweens and animations of the frame.</summary>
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

    /// <summary>Once a frame: what <see cref="Gui"/> is told here lies over everything else.</summary>
    protected internal virtual void EachGuiPass() { }

    /// <summary>Debug drawing with <see cref="Gizmos"/>; runs only while that is switched on.</summary>
    protected internal virtual void EachGizmoPass() { }

    private protected override void Joined() => StageHost.Current.Frame.Join(this);

    private protected override void Left() => StageHost.Current.Frame.Leave(this);

    /// <summary>
    /// Runs the steps up to the first wait inside this call, then goes on frame by frame until the component is
    /// destroyed or its object switched off. Waits: null (next frame), <see cref="WaitForSeconds"/>,
    /// <see cref="WaitForEndOfFrame"/>, an <see cref="AsyncOperation"/>, another routine or its steps.
    /// </summary>
    public Routine StartRoutine(IEnumerator steps) =>
        Start(new Routine(this, steps ?? throw new ArgumentNullException(nameof(steps)), null));

    /// <summary>
    /// Starts a method of this component that returns steps, so that <see cref="StopRoutine(string)"/> can name it.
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
    /// Calls a method of this component, by name, after some seconds of game time; also when it is switched off by
    /// then.
    /// </summary>
    public void Invoke(string method, float delay) => InvokeRepeating(method, delay, 0f);

    /// <summary>The same again and again; a <paramref name="period"/> of 0 calls once.</summary>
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
    /// An object that is switched off takes the routines with it, even when it comes back within the frame.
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
