namespace VQ.Manager;

/// <summary>
/// Raises per-frame events for classes that are not components. An exception in one listener does not stop the others.
/// </summary>
public sealed class VQ_UpdateManager : VQ_SingletonSceneObject<VQ_UpdateManager>
{
    public event Action? OnUpdate;

    protected override void EachFrame()
    {
        foreach (Action listener in Delegate.EnumerateInvocationList(OnUpdate))
            DebugLog.Guard(listener);
    }
}
