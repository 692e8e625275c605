using System.Runtime.CompilerServices;

namespace LuaRuntime;

/// <summary>
/// The three questions that every call of a script asks several times: how many arguments, which number, which object.
/// A call into the interpreter for each would take a third of its time, so they are answered from the stack's memory
/// where a trial shows that the installed interpreter lays it out as expected. Everything else, and everything on
/// another interpreter, goes through its interface.
/// </summary>
internal static unsafe class StackSlots
{
    /// <summary>Where a stack keeps the addresses of its first argument and of its first free slot.</summary>
    private const int FirstAt = 32;
    private const int FreeAt = 40;

    /// <summary>A slot is a number, or has a tag above these bits and an address in them.</summary>
    private const int AddressBits = 47;
    private const long ObjectTag = -13;

    /// <summary>The lowest slot that is no plain number.</summary>
    private const ulong FirstTagged = unchecked((ulong)(-14L << AddressBits));

    /// <summary>Where an object keeps the size of its memory, and where that begins.</summary>
    private const int SizeAt = 24;
    private const int MemoryAt = 48;

    private static readonly bool IsKnown = Try();

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static int Count(nint stack) => IsKnown ? Height(stack) : Interpreter.Top(stack);

    /// <summary>False for every other kind of value, also a text that spells a number.</summary>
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

    /// <summary>The memory of an object of exactly this size; none for any other value.</summary>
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

    /// <summary>Each step follows only an address that the one before has shown to be good.</summary>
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
