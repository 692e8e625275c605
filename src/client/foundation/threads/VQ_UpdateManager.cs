namespace VQ.Manager;

/// <summary>The hub that lets plain classes take part in every frame.</summary>
public sealed class VQ_UpdateManager : VQ_SingletonSceneObject<VQ_UpdateManager>
{
    public event Action? OnUpdate;

    protected override void EachFrame() => OnUpdate?.Invoke();
}
