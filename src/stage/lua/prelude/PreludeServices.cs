using Stage.Profiling;
using static LuaRuntime.Script;

namespace LuaRuntime;

/// <summary>The C# functions that the prelude calls.</summary>
internal static unsafe class PreludeServices
{
    /// <summary>Pushes the table that the chunks know as "native".</summary>
    public static void Push(LuaState state, nint stack)
    {
        Interpreter.NewTable(stack, 0, 16);
        Interpreter.Push(stack, "failed"u8);
        Interpreter.PushPointer(stack, Failed);
        Interpreter.RawSet(stack, -3);
        Interpreter.Push(stack, "exited"u8);
        Interpreter.Push(stack, LuaState.Exited);
        Interpreter.RawSet(stack, -3);
        Interpreter.Push(stack, "collected"u8);
        Interpreter.Push(stack, &ScriptObjects.Finalized, 0);
        Interpreter.RawSet(stack, -3);

        Add("nearestRegistered", s => Give(s, state.Classes.NearestRegistered(To<int>(s, 1))));
        Add("openLazy", s => Done(() => state.Classes.Open(To<int>(s, 1))));
        Add("enumValue", s => Give(s, EnumValue(state.Classes.Type(To<int>(s, 1)), To<string>(s, 2))));
        Add("toEnum", s => ToEnum(s, state.Classes));
        Add("typeObject", s => Give(s, Check<Type>(s, 1)));
        Add("text", s => Give(s, To<object?>(s, 1)?.ToString() ?? ""));
        Add("equal", s => Give(s, Equals(state.Objects.At(s, 1), state.Objects.At(s, 2))));
        Add("load", LoadFile);
        Add("log", s => Done(() => Print(To<string>(s, 1))));
        Add("hint", s => Done(() => Stage.DebugLog.Hint(To<string>(s, 1))));
        Add("nativeStackBytes", s => Give(s, state.NativeStackBytes));
        Add("quit", s => Done(() => Stage.Application.Quit(To<int>(s, 1))));
        Add("report", s => Done(() => LuaState.Report(new(To<string>(s, 1), To<string>(s, 2)))));

        void Add(string name, ScriptFunction function)
        {
            Interpreter.Push(stack, name);
            state.Functions.Push(stack, function);
            Interpreter.RawSet(stack, -3);
        }
    }

    private static object? EnumValue(Type type, string name) =>
        Enum.IsDefined(type, name) ? Enum.Parse(type, name) : null;

    /// <summary>The type's number comes before the script's own arguments.</summary>
    private static int ToEnum(nint stack, ScriptClasses classes)
    {
        Type type = classes.Type(To<int>(stack, 1));
        Interpreter.Remove(stack, 1);
        return Count(stack) == 1 ? Give(stack, Enum.ToObject(type, Check<int>(stack, 1))) : Miscounted(stack);
    }

    /// <summary>Returns the compiled file; or nil, an error message, and whether the file exists.</summary>
    private static int LoadFile(nint stack)
    {
        string name = Need<string>(stack, 1);
        using var _ = SlowFrames.Measure("script", name);
        byte[]? code = LuaFileUtils.instance.ReadFile(name);
        if (code is null)
            Interpreter.Push(stack, LuaFileUtils.instance.FindFileError(name));
        else if (Interpreter.Load(stack, code, "@" + name))
            return 1;
        Interpreter.PushNil(stack);
        Interpreter.Insert(stack, -2);
        Script.Push(stack, code is not null);
        return 3;
    }

    private static void Print(string line)
    {
        Stage.DebugLog.Info(line);
        LuaState.Printed?.Invoke(line);
    }
}
