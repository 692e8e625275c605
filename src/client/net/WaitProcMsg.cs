namespace VQ.TCP;

public enum WaitProcTypeE
{
    WAIT_NONE = 0,
    WAIT_UPDATE = 1,
    WAIT_NOTIFY = 2,
    WAIT_REPLY = 3,
}

/// <summary>A received message or connection event that waits for the main thread.</summary>
public class WaitProcMsg : IResetable, IDisposable
{
    private bool disposedValue;

    public WaitProcTypeE waitType;
    public ModMessage? data;

    /// <summary>The request that a reply answers.</summary>
    internal GameSocket.LuaFunctionKey? asked;

    protected virtual void Dispose(bool disposing)
    {
        if (disposedValue)
            return;
        if (disposing)
        {
            data?.Dispose();
            data = null;
        }
        disposedValue = true;
    }

    public virtual void New() { }

    /// <summary>Also releases the message, so that a pooled entry does not keep up to two megabytes alive.</summary>
    public virtual void Reset()
    {
        waitType = WaitProcTypeE.WAIT_NONE;
        data = null;
        asked = null;
    }

    public virtual void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public void Release() => Dispose(false);
}
