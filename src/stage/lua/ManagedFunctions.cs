using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace LuaRuntime;

/// <summary>A wrapper written by hand: reads its arguments, pushes its results and returns their number. What it throws becomes a
/// script error.</summary>
public delegate int ScriptFunction(nint state);

/// <summary>Hand-written wrappers share one native entry, which knows them by the number that each closure keeps.</summary>
internal sealed unsafe class ManagedFunctions
{
    private readonly List<ScriptFunction> all = [];

    public void Push(nint stack, ScriptFunction function)
    {
        Interpreter.Push(stack, all.Count);
        Interpreter.Push(stack, &Run, 1);
        all.Add(function);
    }

    /// <summary>Generated wrappers share another entry, which finds each one's address in its closure: a native entry and a guard in
    /// every wrapper would take a third more time to build.</summary>
    public static void Push(nint stack, delegate*<nint, int> wrapper)
    {
        Interpreter.PushPointer(stack, (nint)wrapper);
        Interpreter.Push(stack, &RunWrapper, 1);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static int RunWrapper(nint stack)
    {
        try { return ((delegate*<nint, int>)Interpreter.ToObject(stack, Interpreter.Upvalue(1)))(stack); }
        catch (Exception error) { return Script.Fail(stack, error); }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static int Run(nint stack)
    {
        try
        {
            LuaState state = LuaState.Of(stack);
            state.Running = stack;
            return state.Functions.all[(int)Interpreter.ToNumber(stack, Interpreter.Upvalue(1))](stack);
        }
        catch (Exception error) { return Script.Fail(stack, error); }
    }
}
