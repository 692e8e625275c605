namespace VQ.Manager;

/// <summary>Repeats an action in real time while a phase of the update runs.</summary>
internal sealed class ProgressTimer
{
    private int id = -1;

    /// <param name="interval">Milliseconds.</param>
    public void Start(Action notify, int interval)
    {
        Stop();
        id = VQ_Scheduler.Interval(() => notify(), interval); // A new delegate, as the scheduler drops duplicates.
    }

    public void Stop()
    {
        if (id > 0)
            VQ_Scheduler.RemoveTask(id);
        id = -1;
    }
}
