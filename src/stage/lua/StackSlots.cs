using System.Runtime.CompilerServices;

namespace LuaRuntime;

/// <summary>
/// Fast paths for what every call from Lua asks several times: the argument count, a number, an object. Going through
/// the C API for each would take a third of a call's time, so they read the stack's memory directly if a self-test
/// shows that the installed LuaJIT has the expected layout. Otherwise they use the C API.
/// </summary>
internal static unsafe class StackSlots
{
    /// <summary>The offsets in lua_State of the pointers to the first argument and to the first free slot.</summary>
    private const int FirstAt = 32;
    private const int FreeAt = 40;

    /// <summary>Slots are NaN-boxed: either a number, or a tag above these bits and an address in them.</summary>
    private const int AddressBits = 47;
    private const long ObjectTag = -13;

    /// <summary>The lowest bit pattern that is not a plain number.</summary>
    private const ulong FirstTagged = unchecked((ulong)(-14L << AddressBits));

    /// <summary>The offsets in a userdata of its size and of its payload.</summary>
    private const int SizeAt = 24;
    private const int MemoryAt = 48;

    private static readonly bool IsKnown = Try();

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static int Count(nint stack) => IsKnown ? Height(stack) : Interpreter.Top(stack);

    /// <summary>Returns false for every other kind of value, including a string that spells a number.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static bool IsNumber(nint stack, int position, out double number)
    {
        if (IsArgument(stack, position) && Slot(stack, position) is < FirstTagged and var slot)
        {
            number = BitConverter.UInt64BitsToDouble(slot);
            return true;
        }
        number = Interpreter.ToNumber(stack, position);
        return Interpreter.Kind(stack, position) == LuaKind.Number;
    }

    /// <summary>The payload of a userdata of exactly this size, or null for any other value.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void* Memory(nint stack, int position, int size) =>
        IsArgument(stack, position) ? MemoryOf(Slot(stack, position), size)
        : Interpreter.Kind(stack, position) == LuaKind.Object && Interpreter.Length(stack, position) == size
            ? Interpreter.ToObject(stack, position)
        : null;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static bool IsArgument(nint stack, int position) => IsKnown && position > 0 && position <= Height(stack);

    private static int Height(nint stack) => (int)((*(nint*)(stack + FreeAt) - *(nint*)(stack + FirstAt)) >> 3);

    private static ulong Slot(nint stack, int position) => (*(ulong**)(stack + FirstAt))[position - 1];

    private static byte* Address(ulong slot) => (byte*)(slot & (1UL << AddressBits) - 1);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static void* MemoryOf(ulong slot, int size) =>
        (long)slot >> AddressBits == ObjectTag && *(int*)(Address(slot) + SizeAt) == size
            ? Address(slot) + MemoryAt
            : null;

    /// <summary>The self-test. Each step dereferences only a pointer that the step before has verified.</summary>
    private static bool Try()
    {
        const int Size = 21;
        nint stack = Interpreter.NewState();
        Interpreter.Push(stack, 1.5);
        void* memory = Interpreter.NewObject(stack, Size);
        bool isKnown =
            Height(stack) == 2
            && Slot(stack, 1) == BitConverter.DoubleToUInt64Bits(1.5)
            && Address(Slot(stack, 2)) + MemoryAt == memory
            && MemoryOf(Slot(stack, 2), Size) == memory;
        Interpreter.Close(stack);
        return isKnown;
    }
}
