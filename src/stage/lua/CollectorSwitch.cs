using System.Runtime.CompilerServices;

namespace LuaRuntime;

/// <summary>
/// Keeps Lua's garbage collector off while C# runs. It calls the finalizers of scripts, and an error that leaves one would
/// unwind C#, which ends the process. LuaJIT has no function for that which also lets the collector go on where it was, so
/// this changes the memory use at which its next step is due.
/// </summary>
internal unsafe struct CollectorSwitch
{
    /// <summary>The offset in lua_State of the pointer to what all threads of a state share.</summary>
    private const int SharedAt = 16;

    /// <summary>The offsets there of the memory use, and of the use at which the next step is due.</summary>
    private const int UseAt = 16;
    private const int DueAt = 24;

    /// <summary>What LuaJIT itself sets while it is told to stop.</summary>
    private const long Never = 1L << 47;

    private readonly long* due;
    private long dueForScripts;
    private bool isOn;

    /// <summary>
    /// How much more memory is in use than when the next step was due. Lua takes that step when a script itself allocates, so
    /// this grows while a script gets all its values from C#.
    /// </summary>
    public readonly long Overdue => due == null ? 0 : due[(UseAt - DueAt) / sizeof(long)] - dueForScripts;

    /// <summary>Does nothing if the installed LuaJIT has another layout.</summary>
    public CollectorSwitch(nint state)
    {
        // LuaJIT allocates the main thread and what is shared as one block.
        nint shared = *(nint*)(state + SharedAt);
        if (shared - state is <= 0 or > 4096)
            return;
        long* found = (long*)(shared + DueAt);
        long before = *found;
        Interpreter.Collect(state, GarbageStep.Stop, 0);
        if (*found == Never && *(long*)(shared + UseAt) >> 10 == Interpreter.Collect(state, GarbageStep.Kilobytes, 0))
            due = found;
        if (due is null)
            Interpreter.Collect(state, GarbageStep.Restart, -1);
        else
            dueForScripts = before;
    }

    /// <summary>Before Lua code runs, or goes on.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void On()
    {
        if (due == null)
            return;
        *due = dueForScripts;
        isOn = true;
    }

    /// <summary>
    /// Before C# runs, or goes on. Returns false if the collector was off, as in a script's debug hook while a value is
    /// converted.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Off()
    {
        if (!isOn)
            return false;
        dueForScripts = *due;
        *due = Never;
        isOn = false;
        return true;
    }
}
