namespace VQ.Lua;

/// <summary>Calls two script functions every frame, so that scripts need no scene object of their own for it.</summary>
public class VQ_InputManager : VQ_SingletonSceneObject<VQ_InputManager>
{
    public delegate void Delegate_Update();

    public Action? OnUpdate { get; set; }
    public Delegate_Update? UpdateCB { get; set; }

    protected override void EachFrame()
    {
        OnUpdate?.Invoke();
        UpdateCB?.Invoke();
    }
}
