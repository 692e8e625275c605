namespace LuaRuntime;

/// <summary>
/// LuaJIT's builds of early 2022, which Debian 12 has as libluajit-5.1-2, compile a loop over pairs() inside another
/// into code that ends too early, or never. Their compiler has more faults, so it stays off there.
/// </summary>
public static class CompilerTest
{
    /// <summary>
    /// The fault comes once the compiler has given up on the outer loop, for which it takes at most 44,400 rounds. A good
    /// compiler runs this in 5 ms.
    /// </summary>
    private static ReadOnlySpan<byte> NestedLoops =>
        """
            local function before(...) for _ = 1, 100 do end end
            local inner = { 1 }
            local outer = { inner, inner }
            for _ = 1, 50000 do
                before()
                local count = 0
                for _, item in pairs(outer) do
                    for _ in pairs(item) do end
                    count = count + 1
                    if count > 2 then return false end
                end
                if count < 2 then return false end
            end
            return true
            """u8;

    public static bool Passed { get; } = Run();

    private static bool Run()
    {
        nint state = Interpreter.NewState();
        Interpreter.OpenLibraries(state);
        bool passed =
            Interpreter.Load(state, NestedLoops, "=loops")
            && Interpreter.Call(state, 0, 1, 0) == 0
            && Interpreter.ToBoolean(state, -1) != 0;
        Interpreter.Close(state);
        return passed;
    }
}
