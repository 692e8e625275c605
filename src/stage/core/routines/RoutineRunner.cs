namespace Stage;

/// <summary>Runs the routines and timed calls of all components.</summary>
internal sealed class RoutineRunner(Clock clock)
{
    private readonly List<Routine> running = [];
    private readonly List<TimedCall> calls = [];

    public void Start(Routine routine)
    {
        routine.Step(clock, true);
        if (!routine.IsDone)
            running.Add(routine);
    }

    public void Add(TimedCall call) => calls.Add(call);

    public void RunFrame()
    {
        for (int i = 0, count = calls.Count; i < count; i++)
            calls[i].Run(clock.Now);
        calls.RemoveAll(static call => call.IsOver);
        Run(RoutinePass.Frame);
    }

    public void RunFixedStep() => Run(RoutinePass.FixedStep);

    public void RunEndOfFrame() => Run(RoutinePass.EndOfFrame);

    private void Run(RoutinePass pass)
    {
        // Routines started during this loop have already run their first step.
        for (int i = 0, count = running.Count; i < count; i++)
            if (!running[i].IsDone && running[i].Pass == pass)
                running[i].Resume(clock);
        running.RemoveAll(static routine => routine.IsDone);
    }
}
