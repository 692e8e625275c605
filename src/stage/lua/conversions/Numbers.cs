/*
 * Moves numbers, characters, booleans and 64-bit integers across the Lua stack. The small types go
 * through a double, which holds each of their values exactly. long and ulong can exceed what a
 * double holds exactly, so WideIntegers passes them as a high and a low half to Lua functions kept
 * in the registry, which build or split the cdata value. In each Read the result tells whether the
 * value counts, because the out value is set on failure too.
 */
using System.Runtime.CompilerServices;

namespace LuaRuntime;

/// <summary>
/// Numbers and characters. 64-bit integers and numeric strings are accepted too, but do not select an overload.
/// Conversion to an integer truncates and clamps to the type's range.
/// </summary>
internal sealed class NumberConversion<T> : Conversion<T>
    where T : struct
{
    public override string Name => "number";

    public override bool Fits(nint stack, int position) => StackSlots.IsNumber(stack, position, out _);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public override bool Read(nint stack, int position, out T value)
    {
        // The plain number test comes first, and Coerce, with its cdata and string handling, runs
        // only if that fails.
        bool isRead = StackSlots.IsNumber(stack, position, out double number) || Coerce(stack, position, out number);
        value = From(number);
        return isRead;
    }

    public override void Push(nint stack, T value) => Interpreter.Push(stack, ToDouble(value));

    /// <summary>
    /// Signed bits are read as a long, so 64 set bits give -1, while unsigned ones give about
    /// 1.8e19. Integers beyond 2^53 may be rounded. With kind 0, ToNumber's result counts only if
    /// IsNumber agrees.
    /// </summary>
    private static bool Coerce(nint stack, int position, out double number)
    {
        int kind = WideIntegers.ReadKind(stack, position, out ulong bits);
        number = kind switch
        {
            1 => (long)bits,
            2 => (double)bits,
            _ => Interpreter.ToNumber(stack, position),
        };
        return kind != 0 || Interpreter.IsNumber(stack, position) != 0;
    }

    /// <summary>
    /// Both infinities give the smallest integer, NaN gives 0, and a negative number wraps around in an unsigned type.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static T From(double n)
    {
        if (typeof(T) == typeof(float))
            return As((float)n);
        if (typeof(T) == typeof(double))
            return As(n);
        // 3000000000 fits in a uint but not in an int, so non-negative numbers must not take the
        // path through int below.
        if (typeof(T) == typeof(uint) && n >= 0)
            return As((uint)n);
        int whole = double.IsPositiveInfinity(n) ? int.MinValue : (int)n;
        if (typeof(T) == typeof(int))
            return As(whole);
        if (typeof(T) == typeof(uint))
            return As((uint)whole);
        // From here on the casts keep only the low bits of the int: 300 read as a byte gives 44,
        // and -1 gives 255.
        if (typeof(T) == typeof(short))
            return As((short)whole);
        if (typeof(T) == typeof(ushort))
            return As((ushort)whole);
        if (typeof(T) == typeof(byte))
            return As((byte)whole);
        if (typeof(T) == typeof(sbyte))
            return As((sbyte)whole);
        if (typeof(T) == typeof(char))
            return As((char)whole);
        throw new NotSupportedException(typeof(T).Name);
    }

    /// <summary>
    /// Unsafe.As reinterprets the variable without boxing, so each branch is valid only behind the
    /// test that T is that very type.
    /// </summary>
    private static double ToDouble(T value)
    {
        if (typeof(T) == typeof(float))
            return Unsafe.As<T, float>(ref value);
        if (typeof(T) == typeof(double))
            return Unsafe.As<T, double>(ref value);
        if (typeof(T) == typeof(int))
            return Unsafe.As<T, int>(ref value);
        if (typeof(T) == typeof(uint))
            return Unsafe.As<T, uint>(ref value);
        if (typeof(T) == typeof(short))
            return Unsafe.As<T, short>(ref value);
        if (typeof(T) == typeof(ushort))
            return Unsafe.As<T, ushort>(ref value);
        if (typeof(T) == typeof(byte))
            return Unsafe.As<T, byte>(ref value);
        if (typeof(T) == typeof(sbyte))
            return Unsafe.As<T, sbyte>(ref value);
        if (typeof(T) == typeof(char))
            return Unsafe.As<T, char>(ref value);
        throw new NotSupportedException(typeof(T).Name);
    }

    private static T As<N>(N number)
        where N : struct => Unsafe.As<N, T>(ref number);
}

internal sealed class BooleanConversion : Conversion<bool>
{
    public override string Name => "boolean";

    public override bool Fits(nint stack, int position) => Interpreter.Kind(stack, position) == LuaKind.Boolean;

    public override bool Read(nint stack, int position, out bool value)
    {
        // Lua's truth rule sets the value, so the number 0 gives true here, but the read still
        // fails because the kind is not Boolean.
        value = Interpreter.ToBoolean(stack, position) != 0;
        return Fits(stack, position);
    }

    public override void Push(nint stack, bool value) => Interpreter.PushBoolean(stack, value ? 1 : 0);
}

/// <summary>
/// 64-bit integers reach scripts as LuaJIT cdata, passed in two halves. Plain numbers and strings of digits are
/// accepted too.
/// </summary>
internal sealed class LongConversion : Conversion<long>
{
    public override string Name => "integer";

    public override bool Fits(nint stack, int position) => WideIntegers.Fits(stack, position);

    public override bool Read(nint stack, int position, out long value)
    {
        // Text is parsed directly, because the way through a double would turn 9007199254740993
        // into 9007199254740992. Text such as 1.5 fails.
        if (Interpreter.Kind(stack, position) == LuaKind.Text)
            return long.TryParse(Interpreter.Bytes(stack, position), out value);
        if (WideIntegers.Read(stack, position, out ulong bits))
        {
            value = (long)bits;
            return true;
        }
        value = (long)Interpreter.ToNumber(stack, position);
        return Interpreter.IsNumber(stack, position) != 0;
    }

    /// <summary>
    /// The shift keeps the sign and the cast to uint does not: -1 is sent as -1 and 4294967295, and
    /// 2^32 + 5 as 1 and 5.
    /// </summary>
    public override void Push(nint stack, long value) =>
        WideIntegers.Push(stack, PreludeFunction.Long, value >> 32, (uint)value);
}

internal sealed class UlongConversion : Conversion<ulong>
{
    public override string Name => "integer";

    public override bool Fits(nint stack, int position) => WideIntegers.Fits(stack, position);

    public override bool Read(nint stack, int position, out ulong value)
    {
        if (Interpreter.Kind(stack, position) == LuaKind.Text)
            return ulong.TryParse(Interpreter.Bytes(stack, position), out value);
        if (WideIntegers.Read(stack, position, out value))
            return true;
        double number = Interpreter.ToNumber(stack, position);
        // A negative number goes through long to wrap around, so -1 becomes 18446744073709551615.
        value = number < 0 ? (ulong)(long)number : (ulong)number;
        return Interpreter.IsNumber(stack, position) != 0;
    }

    public override void Push(nint stack, ulong value) =>
        WideIntegers.Push(stack, PreludeFunction.Ulong, value >> 32, (uint)value);
}

internal static class WideIntegers
{
    /// <summary>
    /// Text does not fit, although LongConversion and UlongConversion can read it, so a string of
    /// digits selects no overload with such a parameter.
    /// </summary>
    public static bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) == LuaKind.Number
        || Interpreter.Kind(stack, position) == LuaKind.Native && Read(stack, position, out _);

    public static void Push(nint stack, PreludeFunction maker, double high, double low)
    {
        Interpreter.RawGet(stack, Interpreter.Registry, LuaState.Of(stack).Prelude[maker]);
        Interpreter.Push(stack, high);
        Interpreter.Push(stack, low);
        Prelude.Convert(stack, 2, 1);
    }

    /// <summary>Returns false unless the value is a 64-bit cdata integer.</summary>
    public static bool Read(nint stack, int position, out ulong bits) => ReadKind(stack, position, out bits) != 0;

    /// <summary>1: signed, 2: unsigned, 0: no 64-bit integer.</summary>
    public static int ReadKind(nint stack, int position, out ulong bits)
    {
        bits = 0;
        if (Interpreter.Kind(stack, position) != LuaKind.Native)
            return 0;
        // The pushes below would shift a negative position: -1 would then mean the function
        // instead of the value.
        position = Interpreter.Absolute(stack, position);
        Interpreter.RawGet(stack, Interpreter.Registry, LuaState.Of(stack).Prelude[PreludeFunction.Split]);
        Interpreter.Copy(stack, position);
        Prelude.Convert(stack, 1, 3);
        int kind = (int)Interpreter.ToNumber(stack, -3);
        // The high half is cast through long so that a negative one keeps its bits: halves -1 and
        // 4294967295 give 64 set bits, which LongConversion reads as -1.
        bits = (ulong)(long)Interpreter.ToNumber(stack, -2) << 32 | (uint)Interpreter.ToNumber(stack, -1);
        Interpreter.Pop(stack, 3);
        return kind;
    }
}
