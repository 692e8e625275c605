using System.Reflection;
using System.Runtime.CompilerServices;
using Stage;

namespace LuaRuntime;

/// <summary>
/// How wrappers read their arguments and return results. Positions count from 1. Nothing here can raise a Lua error.
/// </summary>
public static class Script
{
    /// <summary>The marker that a failed wrapper returns first; no script can create the same value.</summary>
    internal const nint Failed = 0x1ea;

    public static int Count(nint state) => StackSlots.Count(state);

    /// <summary>Whether the value at this position fits a parameter of the type, for choosing an overload.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static bool Is<T>(nint state, int position) => Conversion<T>.Of.Fits(state, position);

    public static bool IsNil(nint state, int position) => Interpreter.Kind(state, position) == LuaKind.Nil;

    public static bool IsFunction(nint state, int position) => Interpreter.Kind(state, position) == LuaKind.Function;

    /// <summary>Whether the value is nil or a C# object of this type.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static bool IsObject<T>(nint state, int position) =>
        LuaState.Of(state).Objects.At(state, position) is T || IsNil(state, position);

    /// <summary>Reads a value that is already known to fit.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static T To<T>(nint state, int position)
    {
        Conversion<T>.Of.Read(state, position, out T value);
        return value;
    }

    /// <summary>Reads a value, or throws an <see cref="ArgumentError"/> for this position.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static T Check<T>(nint state, int position) =>
        Conversion<T>.Of.Read(state, position, out T value) ? value : throw Wrong<T>(state, position);

    /// <summary>Like <see cref="Check"/>, but nil is an error too.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static T Need<T>(nint state, int position)
        where T : class => Check<T?>(state, position) ?? throw Wrong<T>(state, position);

    /// <summary>All further arguments from a position on.</summary>
    public static T[] Rest<T>(nint state, int from)
    {
        T[] rest = new T[Math.Max(0, Count(state) - from + 1)];
        for (int i = 0; i < rest.Length; i++)
            rest[i] = Check<T>(state, from + i);
        return rest;
    }

    /// <summary>
    /// The object that a method or variable belongs to; nil or a destroyed one is an error naming the member.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static T Self<T>(nint state, string member)
        where T : class
    {
        if (LuaState.Of(state).Objects.At(state, 1) is not T self)
            throw NoSelf<T>(state, member);
        // The JIT compiler resolves this test, so it costs nothing at run time.
        if (typeof(T).IsAssignableTo(typeof(StageObject)) && Unsafe.As<StageObject>(self).IsDestroyed)
            throw Missing(member);
        return self;
    }

    /// <summary>
    /// Like <see cref="Self"/> for a struct. It refers to the script's own boxed copy, so that changes persist.
    /// </summary>
    public static ref T Value<T>(nint state, string member)
        where T : struct
    {
        object? found = LuaState.Of(state).Objects.At(state, 1);
        if (found is not T)
            throw NoSelf<T>(state, member);
        return ref Unsafe.Unbox<T>(found);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void Push<T>(nint state, T value) => Conversion<T>.Of.Push(state, value);

    /// <summary>Pushes one result and returns what the wrapper must return.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static int Give<T>(nint state, T value)
    {
        Push(state, value);
        return 1;
    }

    /// <summary>Runs the work and returns what a wrapper without a result must return.</summary>
    public static int Done(Action work)
    {
        work();
        return 0;
    }

    /// <summary>
    /// Pushes the failure marker and a message, which the Lua closure around the wrapper raises as an error.
    /// </summary>
    public static int Fail(nint state, string message)
    {
        Interpreter.PushPointer(state, Failed);
        Interpreter.Push(state, message);
        return 2;
    }

    /// <summary>
    /// Fails a call that fits no overload. Scripts get the message alone; the terminal also names the types.
    /// </summary>
    /// <param name="member">The full name of the function.</param>
    /// <param name="forms">The parameters of each overload, without the object.</param>
    public static int Unfitting(nint state, string message, string member, bool hasObject, string forms)
    {
        bool isObjectGiven = hasObject && Interpreter.Kind(state, 1) == LuaKind.Object;
        string[] given =
        [
            .. Enumerable.Range(1, Count(state)).Skip(isObjectGiven ? 1 : 0).Select(place => KindName(state, place)),
        ];
        string clue =
            hasObject && !isObjectGiven ? " Is there a '.' in place of a ':'?"
            : given.Contains("nil") ? " Is a name misspelt? That reads as nil."
            : "";
        DebugLog.Hint($"{member} takes {forms}, but was given ({string.Join(", ", given)}).{clue}");
        return Fail(state, message + member);
    }

    public static int Miscounted(nint state) => Fail(state, $"no overload for method takes '{Count(state)}' arguments");

    internal static int Fail(nint state, Exception error)
    {
        while (error is TargetInvocationException { InnerException: { } inner })
            error = inner;
        return Fail(state, error.Message);
    }

    /// <summary>The name of a value's type, for error messages.</summary>
    internal static string KindName(nint state, int position) =>
        Interpreter.Kind(state, position) switch
        {
            LuaKind.None => "no value",
            LuaKind.Text => "string",
            LuaKind.Object => LuaState.Of(state).Objects.At(state, position) is { } held
                ? TypeNames.Of(held.GetType())
                : "userdata",
            LuaKind.Pointer => "userdata",
            LuaKind.Native => "integer",
            var kind => kind.ToString().ToLowerInvariant(),
        };

    private static ArgumentError Wrong<T>(nint state, int position) =>
        new(position, $"{Conversion<T>.Of.Name} expected, got {KindName(state, position)}");

    private static Exception NoSelf<T>(nint state, string member) =>
        Interpreter.Kind(state, 1) is LuaKind.None or LuaKind.Nil ? Missing(member) : Wrong<T>(state, 1);

    private static LuaException Missing(string member) => new($"attempt to index {member} on a nil value");
}

/// <summary>An argument of the wrong type, by its position.</summary>
public sealed class ArgumentError(int position, string fault) : Exception($"bad argument #{position} ({fault})");
