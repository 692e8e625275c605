/// <summary>A component that displays some data and is reset when the data is replaced.</summary>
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
