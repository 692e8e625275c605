using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace LuaRuntime;

/// <summary>
/// A wrapper written by hand: reads its arguments, pushes its results and returns their number. What it throws becomes
/// a script error.
/// </summary>
public delegate int ScriptFunction(nint state);

/// <summary>
/// The single native entry point through which scripts call C#. It reads the wrapper's address from the called
/// closure's upvalue: an entry point and a try block in every wrapper would make the build a third slower.
/// </summary>
internal sealed unsafe class ManagedFunctions
{
    private readonly List<ScriptFunction> handWritten = [];

    public static void Push(nint stack, delegate* <nint, int> wrapper)
    {
        Interpreter.PushPointer(stack, (nint)wrapper);
        Interpreter.Push(stack, &Enter, 1);
    }

    /// <summary>Pushes a delegate. All delegates share one wrapper, and their closure also holds their index.</summary>
    public void Push(nint stack, ScriptFunction function)
    {
        Interpreter.PushPointer(stack, (nint)(delegate* <nint, int>)&RunHandWritten);
        Interpreter.Push(stack, handWritten.Count);
        Interpreter.Push(stack, &Enter, 2);
        handWritten.Add(function);
    }

    private static int RunHandWritten(nint stack) =>
        LuaState.Of(stack).Functions.handWritten[(int)Interpreter.ToNumber(stack, Interpreter.Upvalue(2))](stack);

    /// <summary>
    /// Tiered compilation would never optimize this native entry point, and it would take a hundred times as long.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static int Enter(nint stack)
    {
        LuaState state = LuaState.Of(stack);
        nint before = state.Running;
        int nestingBefore = state.CallerNesting;
        state.Running = stack;
        state.CallerNesting = state.Nesting;
        bool wasCollecting = state.Collector.Off();
        int results;
        try
        {
            if (state.IsAsked)
                state.Watch!.Answer();
            results = ((delegate* <nint, int>)Interpreter.ToObject(stack, Interpreter.Upvalue(1)))(stack);
        }
        catch (Exception error)
        {
            results = Script.Fail(stack, error);
        }
        if (wasCollecting)
        {
            if (state.Collector.Overdue > LuaState.MostOverdue)
                state.CatchUp();
            state.Collector.On();
        }
        state.Running = before;
        state.CallerNesting = nestingBefore;
        return results;
    }
}
