namespace LuaRuntime;

internal static class LuaReferences
{
    /// <summary>Nil for none and for a released one.</summary>
    public static void Push(nint stack, LuaReference? value)
    {
        if (value is { IsAlive: true }) Interpreter.RawGet(stack, Interpreter.Registry, value.Reference);
        else Interpreter.PushNil(stack);
    }
}

/// <summary>Script functions are held as they are.</summary>
internal sealed class FunctionConversion : Conversion<LuaFunction?>
{
    public override string Name => "function";
    public override bool Fits(nint stack, int position) => Interpreter.Kind(stack, position) is LuaKind.Function or LuaKind.Nil;

    public override bool Read(nint stack, int position, out LuaFunction? value)
    {
        value = null;
        if (!Fits(stack, position)) return false;
        LuaState state = LuaState.Of(stack);
        if (Interpreter.Kind(stack, position) == LuaKind.Function) value = new(state, state.Held.Hold(stack, position));
        return true;
    }

    public override void Push(nint stack, LuaFunction? value) => LuaReferences.Push(stack, value);
}

/// <summary>Script tables are held as they are.</summary>
internal sealed class TableConversion : Conversion<LuaTable?>
{
    public override string Name => "table";
    public override bool Fits(nint stack, int position) => Interpreter.Kind(stack, position) is LuaKind.Table or LuaKind.Nil;

    public override bool Read(nint stack, int position, out LuaTable? value)
    {
        value = null;
        if (!Fits(stack, position)) return false;
        LuaState state = LuaState.Of(stack);
        if (Interpreter.Kind(stack, position) == LuaKind.Table) value = new(state, state.Held.Hold(stack, position));
        return true;
    }

    public override void Push(nint stack, LuaTable? value) => LuaReferences.Push(stack, value);
}

/// <summary>Callbacks come as objects of their very type, or as plain functions.</summary>
internal sealed class CallbackConversion<T> : Conversion<T?> where T : Delegate
{
    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) is LuaKind.Function or LuaKind.Nil || LuaState.Of(stack).Objects.At(stack, position) is T;

    public override bool Read(nint stack, int position, out T? value)
    {
        if (Interpreter.Kind(stack, position) == LuaKind.Function)
        {
            using LuaFunction function = Script.To<LuaFunction>(stack, position);
            value = (T)DelegateFactory.CreateDelegate(typeof(T), function);
            return true;
        }
        value = LuaState.Of(stack).Objects.At(stack, position) as T;
        return value is not null || Interpreter.Kind(stack, position) == LuaKind.Nil;
    }

    public override void Push(nint stack, T? value) => LuaState.Of(stack).Objects.Push(stack, value);
}
