namespace VQ.Base;

/// <summary>Something that is made on first use and forgotten with its host. A failed making is an error of that use; the next one tries again.</summary>
internal sealed class HostOwned<T> where T : class
{
    private readonly Func<T> make;
    private T? made;

    public HostOwned(Func<T> make)
    {
        this.make = make;
        StageHost.HostEnded += () => made = null;
    }

    public T Value => made ??= make();
}
