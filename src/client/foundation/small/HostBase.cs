/// <summary>A component that shows some data, and starts over when it gets other data.</summary>
public abstract class HostBase<T> : ScriptComponent
{
    private T? data;

    public T? Data
    {
        get => data;
        set
        {
            data = value;
            ResetData();
        }
    }

    protected virtual void ResetData() => DebugLog.Info("Reset");
}
