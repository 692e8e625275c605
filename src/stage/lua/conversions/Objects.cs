/*
 * Converts objects, structures, nullable values, enumeration values, types and values declared
 * only as object. Reading mostly asks the state's Objects for the C# object at a stack position
 * and tests its type; pushing hands an object to the same Objects. Where a variable can hold
 * several kinds of value, as in AnyConversion, the run-time type picks another conversion through
 * Conversions.For. Several reads succeed with null for nil, so a null value alone does not mean
 * failure.
 */
using System.Collections.Concurrent;
using System.Runtime.CompilerServices;

namespace LuaRuntime;

/// <summary>Objects go to scripts as userdata; null is nil.</summary>
internal class ObjectConversion<T> : Conversion<T?>
    where T : class
{
    public override bool Fits(nint stack, int position) => Script.IsObject<T>(stack, position);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public override bool Read(nint stack, int position, out T? value)
    {
        value = LuaState.Of(stack).Objects.At(stack, position) as T;
        // The cast gives null both for nil and for an object of another class, so the kind
        // decides: only nil counts as a successful null.
        return value is not null || Interpreter.Kind(stack, position) == LuaKind.Nil;
    }

    /// <summary>A variable of such a type may hold a structure or an enumeration's value.</summary>
    private static readonly bool MayBeValue = typeof(T).IsInterface || typeof(T).IsAssignableFrom(typeof(Enum));

    public override void Push(nint stack, T? value)
    {
        // A structure has to go through its own conversion to become, say, a number or a record's
        // table. This cannot loop, because Make never gives a value type an ObjectConversion.
        if (MayBeValue && value is ValueType)
            Conversions.For(value.GetType()).PushAny(stack, value);
        else
            LuaState.Of(stack).Objects.Push(stack, value);
    }
}

/// <summary>
/// Each push of a struct gives scripts a copy of their own: a table if it is a <see cref="Record{T}"/>, else an object.
/// </summary>
internal class StructureConversion<T> : Conversion<T>
    where T : struct
{
    public override bool Fits(nint stack, int position) => Read(stack, position, out _);

    public override bool Read(nint stack, int position, out T value)
    {
        LuaState state = LuaState.Of(stack);
        if (Items.IsPlain(stack, position) && Record<T>.IsTable(state))
            return Record<T>.Read(stack, position, out value);
        object? found = state.Objects.At(stack, position);
        // Unboxing copies the structure, so changes to the value do not reach the object that the
        // script holds.
        value = found is T boxed ? boxed : default;
        return found is T;
    }

    public override void Push(nint stack, T value)
    {
        LuaState state = LuaState.Of(stack);
        if (Record<T>.IsTable(state))
            Record<T>.Push(stack, value);
        else
            state.Objects.Push(stack, value);
    }
}

internal sealed class NullableConversion<T> : Conversion<T?>
    where T : struct
{
    public override string Name => Conversion<T>.Of.Name;

    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) == LuaKind.Nil || Conversion<T>.Of.Fits(stack, position);

    public override bool Read(nint stack, int position, out T? value)
    {
        value = null;
        if (Interpreter.Kind(stack, position) == LuaKind.Nil)
            return true;
        if (!Conversion<T>.Of.Read(stack, position, out T found))
            return false;
        value = found;
        return true;
    }

    public override void Push(nint stack, T? value)
    {
        if (value is { } given)
            Conversion<T>.Of.Push(stack, given);
        else
            Interpreter.PushNil(stack);
    }
}

/// <summary>
/// Each enumeration value is one shared object, so that scripts can compare it. If the enumeration has no table in
/// scripts, a number stands for a value.
/// </summary>
internal sealed class EnumConversion<T> : Conversion<T>
    where T : struct, Enum
{
    /// <summary>
    /// A plain cast to object would make a new box each time, and scripts would then see equal
    /// values as different objects. Entries are not removed, so each value keeps its box.
    /// </summary>
    private readonly ConcurrentDictionary<T, object> boxes = [];

    public override bool Fits(nint stack, int position) => Read(stack, position, out _);

    public override bool Read(nint stack, int position, out T value)
    {
        LuaState state = LuaState.Of(stack);
        object? found = state.Objects.At(stack, position);
        // A number is tried only if the slot holds no object and the enumeration has no table. For
        // DayOfWeek, 3 then gives Wednesday, while 9 gives null and the read fails.
        if (found is null && Interpreter.Kind(stack, position) == LuaKind.Number && !state.Classes.HasTable(typeof(T)))
            found = Numbered(Script.To<int>(stack, position));
        value = found is T boxed ? boxed : default;
        return found is T;
    }

    public override void Push(nint stack, T value) =>
        LuaState.Of(stack).Objects.Push(stack, boxes.GetOrAdd(value, static boxed => boxed));

    /// <summary>Returns null for a number that is no defined value, unless the enumeration has flags.</summary>
    private static object? Numbered(int number) =>
        Enum.ToObject(typeof(T), number) is var value
        && (Enum.IsDefined((T)value) || typeof(T).IsDefined(typeof(FlagsAttribute), false))
            ? value
            : null;
}

/// <summary>Accepts a Type object or the table of a registered class.</summary>
internal sealed class TypeConversion : Conversion<Type?>
{
    public override bool Fits(nint stack, int position) => Read(stack, position, out _);

    public override bool Read(nint stack, int position, out Type? value)
    {
        LuaState state = LuaState.Of(stack);
        LuaKind kind = Interpreter.Kind(stack, position);
        value =
            kind == LuaKind.Table
                ? state.Classes.TypeOfTable(Interpreter.ToPointer(stack, position))
                : state.Objects.At(stack, position) as Type;
        return value is not null || kind == LuaKind.Nil;
    }

    /// <summary>
    /// A type goes out as an object even if its class has a table, so a class table that is read
    /// and pushed again does not come back as that table.
    /// </summary>
    public override void Push(nint stack, Type? value) => LuaState.Of(stack).Objects.Push(stack, value);
}

/// <summary>Converts a value by its run-time type.</summary>
internal sealed class AnyConversion : Conversion<object?>
{
    public override bool Fits(nint stack, int position) => Interpreter.Kind(stack, position) != LuaKind.None;

    public override bool Read(nint stack, int position, out object? value)
    {
        LuaState state = LuaState.Of(stack);
        LuaKind kind = Interpreter.Kind(stack, position);
        // Numbers come out as double even if whole, so 3 cannot be unboxed as an int. Tables
        // become a vector type if Vectors knows them, else a LuaTable. 64-bit cdata is boxed as
        // long or ulong by its kind, and other cdata gives null.
        value = kind switch
        {
            LuaKind.Boolean => Interpreter.ToBoolean(stack, position) != 0,
            LuaKind.Number => Interpreter.ToNumber(stack, position),
            LuaKind.Text => Script.To<string>(stack, position),
            LuaKind.Function => Script.To<LuaFunction>(stack, position),
            LuaKind.Object => state.Objects.At(stack, position),
            LuaKind.Table => Conversions
                .For(state.Vectors.TypeOf(stack, position) ?? typeof(LuaTable))
                .CheckAny(stack, position),
            LuaKind.Native => WideIntegers.ReadKind(stack, position, out ulong bits) switch
            {
                1 => (long)bits,
                2 => bits,
                _ => null,
            },
            _ => null,
        };
        // Only an absent value fails; nil and kinds without a case succeed with null.
        return kind != LuaKind.None;
    }

    public override void Push(nint stack, object? value)
    {
        // The first cases save the lookup in Conversions. They must stand before ValueType, which
        // also matches double, int, float and bool.
        switch (value)
        {
            case null:
                Interpreter.PushNil(stack);
                break;
            case string text:
                Interpreter.Push(stack, text);
                break;
            case double number:
                Interpreter.Push(stack, number);
                break;
            case int number:
                Interpreter.Push(stack, number);
                break;
            case float number:
                Interpreter.Push(stack, number);
                break;
            case bool flag:
                Interpreter.PushBoolean(stack, flag ? 1 : 0);
                break;
            case ValueType:
                Conversions.For(value.GetType()).PushAny(stack, value);
                break;
            // A reference must be caught before the default case, which would push the C# wrapper
            // as an object.
            case LuaReference reference:
                LuaReferences.Push(stack, reference);
                break;
            default:
                // Arrays and delegates get here too, so a byte[] held as object is pushed as an
                // object and not through BytesConversion.
                LuaState.Of(stack).Objects.Push(stack, value);
                break;
        }
    }
}
