using System.Collections;

namespace Stage;

/// <summary>Waits for some seconds of scaled game time.</summary>
public sealed class WaitForSeconds(float seconds) { public float Seconds { get; } = seconds; }

/// <summary>Waits for some seconds of real time.</summary>
public sealed class WaitForRealSeconds(float seconds) { public float Seconds { get; } = seconds; }

/// <summary>Waits until this frame is drawn.</summary>
public sealed class WaitForEndOfFrame;

/// <summary>Waits for the end of the next fixed step.</summary>
public sealed class WaitForFixedStep;

/// <summary>Waits while the test says so, asking once a frame.</summary>
public sealed class WaitWhile(Func<bool> test) { public Func<bool> Test { get; } = test; }

/// <summary>Steps of a component that run over several frames. An error in a step is logged and ends the routine.</summary>
public sealed class Routine
{
    private readonly Stack<IEnumerator> steps = new();
    private object? wait;
    private double until;

    internal Routine(ScriptComponent owner, IEnumerator first) { Owner = owner; steps.Push(first); }

    internal ScriptComponent Owner { get; }
    internal string? Method { get; set; }
    public bool IsDone { get; private set; }

    internal bool WaitsForEndOfFrame => wait is WaitForEndOfFrame;
    internal bool WaitsForFixedStep => wait is WaitForFixedStep;

    internal void Stop()
    {
        if (IsDone) return;
        IsDone = true;
        while (steps.TryPop(out var open)) if (open is IDisposable resource) DebugLog.Guard(resource.Dispose);
        Owner.Ended(this);
    }

    /// <summary>True when the wait is over and the next step may run.</summary>
    internal bool Ready() => wait switch
    {
        WaitForSeconds => StageHost.Current.Clock.Now >= until,
        WaitForRealSeconds => StageHost.Current.Clock.SinceStart >= until,
        WaitWhile test => !test.Test(),
        AsyncOperation operation => operation.IsDone,
        Routine routine => routine.IsDone,
        _ => true,
    };

    /// <summary>Runs to the next wait.</summary>
    internal void Advance()
    {
        try
        {
            while (!IsDone)
            {
                if (!steps.Peek().MoveNext())
                {
                    if (IsDone) return;
                    steps.Pop();
                    if (steps.Count == 0) { Stop(); return; }
                    continue;
                }
                wait = steps.Peek().Current;
                if (wait is IEnumerator inner) { steps.Push(inner); continue; }
                Clock clock = StageHost.Current.Clock;
                until = wait switch { WaitForSeconds s => clock.Now + s.Seconds, WaitForRealSeconds s => clock.SinceStart + s.Seconds, _ => 0 };
                return;
            }
        }
        catch (Exception error)
        {
            DebugLog.Exception(error, Owner);
            Stop();
        }
    }
}

/// <summary>A method call that waits for its time.</summary>
internal sealed class TimedCall(ScriptComponent owner, string method, double due, float period)
{
    public ScriptComponent Owner => owner;
    public string Method => method;
    public double Due = due;
    public float Period => period;
    public bool Cancelled;
}

/// <summary>Runs the routines and timed calls of all components.</summary>
internal sealed class RoutineRunner(Clock clock)
{
    private readonly List<Routine> running = [];
    private readonly List<TimedCall> calls = [];

    public void Start(Routine routine)
    {
        routine.Advance();
        if (!routine.IsDone) running.Add(routine);
    }

    public void Add(TimedCall call) => calls.Add(call);

    public void RunFrame()
    {
        RunCalls();
        Run(r => !r.WaitsForEndOfFrame && !r.WaitsForFixedStep);
    }

    public void RunFixedStep() => Run(r => r.WaitsForFixedStep);
    public void RunEndOfFrame() => Run(r => r.WaitsForEndOfFrame);

    private void Run(Func<Routine, bool> due)
    {
        int count = running.Count; // what starts meanwhile has had its first step already
        for (int i = 0; i < count; i++)
        {
            Routine routine = running[i];
            if (routine.IsDone || !due(routine)) continue;
            if (routine.Owner == null || !routine.Owner.Owner.ActiveInHierarchy) routine.Stop();
            else if (ReadyOrStop(routine)) routine.Advance();
        }
        running.RemoveAll(r => r.IsDone);
    }

    private static bool ReadyOrStop(Routine routine)
    {
        try { return routine.Ready(); }
        catch (Exception error) { DebugLog.Exception(error, routine.Owner); routine.Stop(); return false; }
    }

    private void RunCalls()
    {
        int count = calls.Count;
        for (int i = 0; i < count; i++)
        {
            TimedCall call = calls[i];
            if (call.Cancelled || call.Owner == null || clock.Now < call.Due) continue;
            if (call.Period > 0f) call.Due += call.Period;
            else { call.Cancelled = true; call.Owner.Ended(call); }
            DebugLog.Guard(() => Messages.Call(call.Owner, call.Method, null));
        }
        calls.RemoveAll(c => c.Cancelled || c.Owner == null);
    }
}
