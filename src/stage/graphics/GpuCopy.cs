namespace Stage.Graphics;

/// <summary>
/// What an object has on the GPU. Its owner gives it back when it is destroyed; for owners that were merely forgotten
/// the device does so.
/// </summary>
internal class GpuCopy : IDisposable
{
    public bool IsDisposed { get; private set; }

    public void Dispose()
    {
        if (!IsDisposed)
        {
            IsDisposed = true;
            Free();
        }
    }

    protected virtual void Free() { }
}
