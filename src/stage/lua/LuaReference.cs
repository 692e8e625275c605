namespace LuaRuntime;

/// <summary>
/// A reference to a Lua value, held until it is disposed of. References to the same function or table have the same
/// registry index and are equal.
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

    /// <summary>The registry index, or 0 once it is released.</summary>
    public int Reference => reference;
    public LuaState State { get; }

    /// <summary>Held and not released, in a state that is open.</summary>
    public bool IsAlive => reference > 0 && State.IsOpen;

    /// <summary>May be called from any thread, twice, or after the state is closed.</summary>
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

    /// <summary>Adds another reference to the same value and returns its index.</summary>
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
