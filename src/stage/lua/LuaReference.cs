namespace LuaRuntime;

/// <summary>
/// Something that scripts own, held until released. Reading the same function or table twice gives the same number, and
/// references with the same number are equal.
/// </summary>
public abstract class LuaReference : IDisposable
{
    private int reference;

    private protected LuaReference(LuaState state, int reference)
    {
        State = state;
        this.reference = reference;
    }

    ~LuaReference() => Release();

    /// <summary>0 once released.</summary>
    public int Reference => reference;
    public LuaState State { get; }

    /// <summary>Held and not released, in a state that is open.</summary>
    public bool IsAlive => reference > 0 && State.IsOpen;

    /// <summary>Any thread; harmless when done twice or after the state is closed.</summary>
    public void Dispose()
    {
        Release();
        GC.SuppressFinalize(this);
    }

    private void Release()
    {
        int held = Interlocked.Exchange(ref reference, 0);
        if (held > 0)
            State.Held.Release(held);
    }

    /// <summary>Another hold on the same value, to be released on its own.</summary>
    private protected int HoldAgain()
    {
        ObjectDisposedException.ThrowIf(reference <= 0, this);
        State.Held.HoldAgain(reference);
        return reference;
    }

    public override bool Equals(object? other) =>
        ReferenceEquals(this, other)
        || other is LuaReference o && reference > 0 && reference == o.reference && State == o.State;

    public override int GetHashCode() => reference;
}
