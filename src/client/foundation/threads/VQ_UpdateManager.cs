namespace VQ.Manager;

/// <summary>The hub that lets plain classes take part in every frame. A listener that fails stops no other.</summary>
public sealed class VQ_UpdateManager : VQ_SingletonSceneObject<VQ_UpdateManager>
{
    public event Action? OnUpdate;

    protected override void EachFrame()
    {
        foreach (Action listener in Delegate.EnumerateInvocationList(OnUpdate))
            DebugLog.Guard(listener);
    }
}
