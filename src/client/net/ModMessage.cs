using VQ.Base;

namespace VQ.TCP;

/// <summary>One message of the game protocol. What number and payload mean is the scripts' affair.</summary>
public class ModMessage : IResetable, IDisposable
{
    private bool disposedValue;

    public ushort MsgNum;
    public ushort SeqNum;
    public string? StrData;
    public MemoryStream? protoMS;

    protected virtual void Dispose(bool disposing)
    {
        if (disposedValue) return;
        if (disposing)
        {
            StrData = null;
            protoMS?.Dispose();
            protoMS = null;
        }
        disposedValue = true;
    }

    public virtual void New() => protoMS = new MemoryStream();

    public virtual void Reset()
    {
        protoMS?.SetLength(0);
        if (StrData is not null) StrData = "";
    }

    public virtual void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public void Release() => Dispose(false);

    internal ReadOnlySpan<byte> Payload => protoMS is null ? default : protoMS.GetBuffer().AsSpan(0, (int)protoMS.Length);
}

public enum WaitProcTypeE { WAIT_NONE = 0, WAIT_UPDATE = 1, WAIT_NOTIFY = 2, WAIT_REPLY = 3 }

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
        if (disposedValue) return;
        if (disposing)
        {
            data?.Dispose();
            data = null;
        }
        disposedValue = true;
    }

    public virtual void New() { }
    public virtual void Reset() => waitType = WaitProcTypeE.WAIT_NONE;

    public virtual void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public void Release() => Dispose(false);
}

/// <summary>The message numbers under which changes of the connection reach the handlers.</summary>
public enum ConnectionTypeEventE
{
    CONNECTION_EVENT_WORLD_ATTACH = 1,
    CONNECTION_EVENT_WORLD_DETACH = 2,
    CONNECTION_EVENT_BATTLE_ATTACH = 3,
    CONNECTION_EVENT_BATTLE_DETACH = 4,
    CONNECTION_EVENT_WORLD_CONNECTING = 5,
    CONNECTION_EVENT_BATTLE_CONNECTING = 6,
    CONNECTION_EVENT_WORLD_TIMEOUT = 7,
    CONNECTION_EVENT_BATTLE_TIMEOUT = 8,
    CONNECTION_EVENT_WORLD_MANUAL_CLOSE = 9,
    CONNECTION_EVENT_BATTLE_MANUAL_CLOSE = 10,
}
