namespace Stage;

/// <summary>What was destroyed and goes at the end of its frame.</summary>
internal sealed class DoomedObjects(Clock clock)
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
        // Destroyed hooks may doom more: those go in the same frame.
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
