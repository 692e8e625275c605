namespace LuaRuntime;

internal static class LuaReferences
{
    /// <summary>Pushes nil for null and for a released reference.</summary>
    public static void Push(nint stack, LuaReference? value)
    {
        if (value is { IsAlive: true })
            Interpreter.RawGet(stack, Interpreter.Registry, value.Reference);
        else
            Interpreter.PushNil(stack);
    }
}

/// <summary>Lua functions and tables are passed by reference.</summary>
internal sealed class ReferenceConversion<T>(LuaKind kind, Func<LuaState, int, T> make) : Conversion<T?>
    where T : LuaReference
{
    public override string Name => kind.ToString().ToLowerInvariant();

    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) is var found && (found == kind || found == LuaKind.Nil);

    public override bool Read(nint stack, int position, out T? value)
    {
        LuaState state = LuaState.Of(stack);
        LuaKind found = Interpreter.Kind(stack, position);
        value = found == kind ? make(state, state.Held.Hold(stack, position)) : null;
        return found == kind || found == LuaKind.Nil;
    }

    public override void Push(nint stack, T? value) => LuaReferences.Push(stack, value);
}

/// <summary>Accepts a delegate object of exactly this type, or a plain Lua function.</summary>
internal sealed class CallbackConversion<T> : ObjectConversion<T>
    where T : Delegate
{
    public override bool Fits(nint stack, int position) =>
        Script.IsFunction(stack, position) || base.Fits(stack, position);

    public override bool Read(nint stack, int position, out T? value)
    {
        if (!Script.IsFunction(stack, position))
            return base.Read(stack, position, out value);
        using LuaFunction function = Script.To<LuaFunction>(stack, position);
        value = (T)DelegateFactory.CreateDelegate(typeof(T), function);
        return true;
    }
}
