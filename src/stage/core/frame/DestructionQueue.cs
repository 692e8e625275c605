namespace Stage;

/// <summary>
/// Holds the objects whose destruction is deferred, and destroys them at the end of the frame they are due in.
/// </summary>
internal sealed class DestructionQueue(Clock clock)
{
    private readonly List<(StageObject Target, double Due)> waiting = [];

    public void Add(StageObject target, float delay)
    {
        bool later = delay > 0f;
        target.IsDoomed |= !later;
        waiting.Add((target, later ? clock.Now + delay : double.NegativeInfinity));
    }

    public void Run()
    {
        // Destruction hooks may destroy further objects, which are then handled in the same frame.
        for (int i = 0; i < waiting.Count; i++)
            try
            {
                if (waiting[i].Due <= clock.Now)
                    StageObject.DestroyNow(waiting[i].Target);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
        waiting.RemoveAll(static doomed => doomed.Target == null);
    }
}
