using System.Reflection;
using System.Runtime.CompilerServices;
using Stage;

namespace LuaRuntime;

/// <summary>How wrappers read their arguments and give back results. Positions count from 1. Only functions that cannot raise a Lua
/// error are used below. A wrapper calls <see cref="Count"/> or <see cref="Self{T}"/> before anything that may run a script: so the
/// runtime knows which coroutine is calling.</summary>
public static unsafe class Script
{
    /// <summary>The first result of a wrapper that failed; no script can make the same value.</summary>
    internal const nint Failed = 0x1ea;

    public static int Count(nint state)
    {
        LuaState.Of(state).Running = state;
        return Interpreter.Top(state);
    }

    /// <summary>Whether the value at this position fits a parameter of the type, as overloads test it.</summary>
    public static bool Is<T>(nint state, int position) => Conversion<T>.Of.Fits(state, position);

    /// <summary>The value, already known to fit.</summary>
    public static T To<T>(nint state, int position)
    {
        Conversion<T>.Of.Read(state, position, out T value);
        return value;
    }

    /// <summary>The value, or an <see cref="ArgumentError"/> for this position.</summary>
    public static T Check<T>(nint state, int position)
    {
        if (typeof(T) == typeof(float) || typeof(T) == typeof(double))
        {
            double number = Interpreter.ToNumber(state, position);
            if (number == 0 && Interpreter.IsNumber(state, position) == 0) throw Wrong<T>(state, position);
            if (typeof(T) == typeof(double)) return Unsafe.As<double, T>(ref number);
            float single = (float)number;
            return Unsafe.As<float, T>(ref single);
        }
        return Conversion<T>.Of.Read(state, position, out T value) ? value : throw Wrong<T>(state, position);
    }

    private static ArgumentError Wrong<T>(nint state, int position) =>
        new(position, $"{Conversion<T>.Of.Name} expected, got {KindName(state, position)}");

    /// <summary>The object that a method or variable belongs to; nil or a destroyed one is an error naming the member.</summary>
    public static T Self<T>(nint state, string member)
    {
        LuaState owner = LuaState.Of(state);
        owner.Running = state;
        object? found = owner.Objects.At(state, 1);
        if (found is T self && !(found is StageObject stage && stage == null)) return self;
        if (found is null or StageObject) throw new LuaException($"attempt to index {member} on a nil value");
        throw Wrong<T>(state, 1);
    }

    public static void Push<T>(nint state, T value)
    {
        if (typeof(T) == typeof(float)) Interpreter.Push(state, Unsafe.As<T, float>(ref value));
        else if (typeof(T) == typeof(double)) Interpreter.Push(state, Unsafe.As<T, double>(ref value));
        else if (typeof(T) == typeof(int)) Interpreter.Push(state, Unsafe.As<T, int>(ref value));
        else if (typeof(T) == typeof(bool)) Interpreter.PushBoolean(state, Unsafe.As<T, bool>(ref value) ? 1 : 0);
        else Conversion<T>.Of.Push(state, value);
    }

    /// <summary>What a wrapper returns when it failed: the Lua closure around it raises the message as a script error.</summary>
    public static int Fail(nint state, Exception error)
    {
        while (error is TargetInvocationException { InnerException: { } inner }) error = inner;
        return Fail(state, error.Message);
    }

    public static int Fail(nint state, string message)
    {
        Interpreter.PushPointer(state, Failed);
        Conversion<string>.Of.Push(state, message);
        return 2;
    }

    /// <summary>What a value is called in messages.</summary>
    internal static string KindName(nint state, int position) => Interpreter.Kind(state, position) switch
    {
        LuaKind.None => "no value",
        LuaKind.Nil => "nil",
        LuaKind.Text => "string",
        LuaKind.Object => LuaState.Of(state).Objects.At(state, position) is { } held ? TypeNames.Of(held.GetType()) : "userdata",
        LuaKind.Pointer => "userdata",
        LuaKind.Native => "integer",
        var kind => kind.ToString().ToLowerInvariant(),
    };
}

/// <summary>An argument of the wrong type, by its position.</summary>
public sealed class ArgumentError(int position, string fault) : Exception($"bad argument #{position} ({fault})")
{
    public int Position => position;
}
