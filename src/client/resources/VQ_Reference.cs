namespace VQ.AB;

/// <summary>A reference count. Too many releases make it negative, which counts as unused.</summary>
public class VQ_Reference
{
    public int refCount;

    public virtual bool IsUnused() => refCount <= 0;

    public virtual void Retain() => refCount++;

    public virtual void Release() => refCount--;
}
