namespace Stage.Graphics;

/// <summary>
/// The GPU resources of a texture, mesh or shader. The owner disposes them when it is destroyed; the device does so for
/// owners that are garbage collected instead.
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
