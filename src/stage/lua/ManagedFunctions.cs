using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace LuaRuntime;

/// <summary>
/// A wrapper written by hand: reads its arguments, pushes its results and returns their number. What it throws becomes
/// a script error.
/// </summary>
public delegate int ScriptFunction(nint state);

/// <summary>
/// The one door through which scripts call the program. It finds each wrapper's address in the closure that was called:
/// a native entry and a guard in every wrapper would take a third more time to build.
/// </summary>
internal sealed unsafe class ManagedFunctions
{
    private readonly List<ScriptFunction> handWritten = [];

    public static void Push(nint stack, delegate* <nint, int> wrapper)
    {
        Interpreter.PushPointer(stack, (nint)wrapper);
        Interpreter.Push(stack, &Enter, 1);
    }

    /// <summary>These share one wrapper, and their closure keeps their number too.</summary>
    public void Push(nint stack, ScriptFunction function)
    {
        Interpreter.PushPointer(stack, (nint)(delegate* <nint, int>)&RunHandWritten);
        Interpreter.Push(stack, handWritten.Count);
        Interpreter.Push(stack, &Enter, 2);
        handWritten.Add(function);
    }

    private static int RunHandWritten(nint stack) =>
        LuaState.Of(stack).Functions.handWritten[(int)Interpreter.ToNumber(stack, Interpreter.Upvalue(2))](stack);

    /// <summary>Unless optimised from the start it would never be, and take a hundred times as long.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static int Enter(nint stack)
    {
        LuaState state = LuaState.Of(stack);
        nint before = state.Running;
        state.Running = stack;
        int results;
        try
        {
            results = ((delegate* <nint, int>)Interpreter.ToObject(stack, Interpreter.Upvalue(1)))(stack);
        }
        catch (Exception error)
        {
            results = Script.Fail(stack, error);
        }
        state.Running = before;
        return results;
    }
}
