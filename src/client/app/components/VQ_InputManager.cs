namespace VQ.Lua;

/// <summary>Calls two functions of the scripts in every frame, without an object of theirs.</summary>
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
