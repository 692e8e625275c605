namespace VQ.AB;

/// <summary>Counts who uses something. Giving back too often leads below zero, which counts as unused.</summary>
public class VQ_Reference
{
    public int refCount;

    public virtual bool IsUnused() => refCount <= 0;

    public virtual void Retain() => refCount++;

    public virtual void Release() => refCount--;
}
