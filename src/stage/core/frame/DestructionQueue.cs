namespace Stage;

/// <summary>
/// Holds the objects whose destruction is deferred, and destroys them in the frame they are due in: what is in a scene
/// before the picture is drawn, and assets after it, because that picture may still need them.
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

    public void RunBeforeDrawing() => Run(static target => target is SceneObject or Component);

    public void Run() => Run(static _ => true);

    private void Run(Predicate<StageObject> includes)
    {
        // Destruction hooks may destroy further objects, which are then handled in the same frame.
        for (int i = 0; i < waiting.Count; i++)
            try
            {
                if (waiting[i].Due <= clock.Now && includes(waiting[i].Target))
                    StageObject.DestroyNow(waiting[i].Target);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
        waiting.RemoveAll(static doomed => doomed.Target == null);
    }
}
