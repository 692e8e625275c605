using System.Collections;

namespace Stage;

/// <summary>A coroutine of a component. An exception in a step is logged and ends the routine.</summary>
public sealed class Routine
{
    /// <summary>The nesting limit, so that endless recursion throws instead of exhausting memory.</summary>
    private const int MaxDepth = 10_000;

    private readonly ScriptComponent owner;
    private readonly Stack<IEnumerator> steps = new();
    private object? wait;
    private double until;
    private int waitsSinceFrame;
    private bool isStepping;

    internal Routine(ScriptComponent owner, IEnumerator first, string? method)
    {
        (this.owner, Method) = (owner, method);
        steps.Push(first);
    }

    public bool IsDone { get; private set; }

    /// <summary>The method name that started the routine, or null if it was started from an enumerator.</summary>
    internal string? Method { get; }

    /// <summary>The phase of the frame in which the routine resumes.</summary>
    internal RoutinePass Pass =>
        wait switch
        {
            WaitForEndOfFrame => RoutinePass.EndOfFrame,
            WaitForFixedStep => RoutinePass.FixedStep,
            _ => RoutinePass.Frame,
        };

    /// <summary>
    /// Stops the routine. When called from the routine's own step, it takes effect at the end of that step.
    /// </summary>
    internal void Stop()
    {
        IsDone = true;
        if (isStepping)
            return;
        owner.Ended(this);
        while (steps.TryPop(out var open))
            if (open is IDisposable resource)
                DebugLog.Guard(resource.Dispose);
    }

    /// <summary>Runs to the next yield if the current wait has finished.</summary>
    internal void Resume(Clock clock)
    {
        if (owner == null || !owner.Owner.ActiveInHierarchy)
            Stop();
        else
            Step(clock, false);
    }

    internal void Step(Clock clock, bool isFirst)
    {
        isStepping = true;
        try
        {
            if (isFirst || WaitIsOver(clock))
                Advance(clock);
        }
        catch (Exception error)
        {
            DebugLog.Exception(error, owner);
            IsDone = true;
        }
        isStepping = false;
        if (IsDone)
            Stop();
    }

    private bool WaitIsOver(Clock clock) =>
        wait switch
        {
            WaitForEndOfFrame or WaitForFixedStep => true,
            Routine routine => routine.IsDone,
            _ when clock.FrameCount == waitsSinceFrame => false, // begun by an earlier hook of this frame
            WaitForSeconds => !(clock.Now < until), // so a wait of NaN seconds ends too
            WaitForRealSeconds => !(clock.SinceStart < until),
            WaitWhile condition => !condition.Test(),
            AsyncOperation operation => operation.IsDone,
            _ => true,
        };

    private void Advance(Clock clock)
    {
        while (!IsDone)
        {
            if (!steps.Peek().MoveNext())
            {
                steps.Pop();
                IsDone |= steps.Count == 0;
                continue;
            }
            wait = steps.Peek().Current;
            if (wait is not IEnumerator inner)
                break;
            if (steps.Count == MaxDepth)
                throw new InvalidOperationException("The steps of a routine nest without end.");
            steps.Push(inner);
        }
        waitsSinceFrame = clock.FrameCount;
        until = wait switch
        {
            WaitForSeconds game => clock.Now + game.Seconds,
            WaitForRealSeconds real => clock.SinceStart + real.Seconds,
            _ => 0,
        };
    }
}

internal enum RoutinePass
{
    FixedStep,
    Frame,
    EndOfFrame,
}
