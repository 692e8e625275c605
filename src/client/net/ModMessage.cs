namespace VQ.TCP;

/// <summary>One message of the game protocol. Only the scripts interpret its number and payload.</summary>
public class ModMessage : IResetable, IDisposable
{
    private bool disposedValue;

    public ushort MsgNum;
    public ushort SeqNum;
    public string? StrData;
    public MemoryStream? protoMS;

    protected virtual void Dispose(bool disposing)
    {
        if (disposedValue)
            return;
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
        if (StrData is not null)
            StrData = "";
    }

    public virtual void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Marks the message as handled. It frees nothing, since a handler may have kept the message; the garbage collector
    /// frees the payload with it.
    /// </summary>
    public void Release() => Dispose(false);

    internal ReadOnlySpan<byte> Payload =>
        protoMS is null ? default : protoMS.GetBuffer().AsSpan(0, (int)protoMS.Length);
}
