/*
 * Measures calls across the border between Lua and C# in both directions, with 10,000 calls in
 * each benchmark invocation. Start builds two interpreters, NLua's and ours, and runs the same
 * Loops text in both; the benchmarks then only call the functions it defined. The calls that set a
 * position or read the child count end at the one static node, whichever way they came. The Bare
 * members use the interpreter's C interface directly and show what a call costs without a binding.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using BenchmarkDotNet.Attributes;
using LuaRuntime;
using ScriptApi;
using Stage;
using VQ.Lua;

namespace Bench;

/// <summary>
/// One call between Lua and C#: through our binding, through NLua, and through nothing but
/// the interpreter's own interface. All three do the same work on the other side.
/// </summary>
[MemoryDiagnoser]
public unsafe partial class ScriptCalls
{
    private const int Calls = 10_000;
    private const string Interpreter = "libluajit-5.1.so.2";
    /// <summary>
    /// Lua 5.1 reaches the registry and the table of globals through these pseudo-indices in place
    /// of stack positions.
    /// </summary>
    private const int Registry = -10000;
    private const int Globals = -10002;

    /// <summary>
    /// The first line copies the globals into locals while the text runs, so the loops don't pay
    /// for a global lookup in each pass. Both globals must therefore be set before DoString. NLua's
    /// state gets no "bare", which does no harm as long as its closure function isn't called.
    /// </summary>
    private static readonly string Loops = $"""
        local node, bare = node, bare
        function method() for i = 1, {Calls} do node:localPositionLuaSet(i, 2, 3) end end
        function property() local sum = 0 for i = 1, {Calls} do sum = sum + node.ChildCount end end
        function closure() for i = 1, {Calls} do bare(i, 2, 3) end end
        function empty() end
        """;

    /// <summary>
    /// Static because Bare, entered from native code, has no instance to reach it through.
    /// </summary>
    private static SceneNode node = null!;

    private string folder = "";
    private StageHost host = null!;
    private LuaState ours = null!;
    private LuaFunction method = null!;
    private LuaFunction property = null!;
    private LuaFunction closure = null!;
    private Action callback = null!;
    private int empty;
    private NLua.Lua peer = null!;
    private NLua.LuaFunction peerMethod = null!;
    private NLua.LuaFunction peerProperty = null!;
    private NLua.LuaFunction peerEmpty = null!;

    /// <summary>NLua finds no extension methods by itself.</summary>
    public sealed class PeerNode
    {
        public int ChildCount => node.ChildCount;

        public void localPositionLuaSet(float x, float y, float z) => node.localPositionLuaSet(x, y, z);
    }

    /// <summary>
    /// The order counts: the binder must know the state before the node is handed over as a global,
    /// and Loops can run only after "node" and "bare" are set, since it captures them at once.
    /// </summary>
    [GlobalSetup]
    public void Start()
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        host = new StageHost(new HostOptions(folder, folder));
        node = new SceneObject("node").Node;
        StartPeer();

        ours = new LuaState();
        LuaBinder.Install();
        LuaBinder.Bind(ours);
        DelegateFactory.Init();
        ours["node"] = node;
        // The closure is pushed on the stack, and lua_setfield pops it again while storing it as a
        // global.
        lua_pushcclosure(ours.Handle, &Bare, 0);
        lua_setfield(ours.Handle, Globals, "bare");
        ours.DoString(Loops);
        method = ours.GetFunction("method")!;
        property = ours.GetFunction("property")!;
        closure = ours.GetFunction("closure")!;
        callback = ours.DoString<Action>("return empty");
        // Takes the registry reference out of the delegate's target, so that BareProtectedCall
        // runs the very function that callback runs. The callback field keeps the delegate alive,
        // and with it its target.
        empty = ((ScriptTarget)callback.Target!).Function.Reference;
    }

    [Benchmark(OperationsPerInvoke = Calls)]
    public void Method() => method.Call();

    [Benchmark(OperationsPerInvoke = Calls)]
    public void MethodNLua() => peerMethod.Call();

    [Benchmark(OperationsPerInvoke = Calls)]
    public void Property() => property.Call();

    [Benchmark(OperationsPerInvoke = Calls)]
    public void PropertyNLua() => peerProperty.Call();

    [Benchmark(OperationsPerInvoke = Calls)]
    public void BareClosure() => closure.Call();

    /// <summary>
    /// Here the loop is in C#, so each pass enters the interpreter anew; the benchmarks above enter
    /// once and loop in Lua.
    /// </summary>
    [Benchmark(OperationsPerInvoke = Calls)]
    public void IntoScripts()
    {
        for (int i = 0; i < Calls; i++)
            callback();
    }

    [Benchmark(OperationsPerInvoke = Calls)]
    public void IntoScriptsNLua()
    {
        for (int i = 0; i < Calls; i++)
            peerEmpty.Call();
    }

    [Benchmark(OperationsPerInvoke = Calls)]
    public void BareProtectedCall()
    {
        for (int i = 0; i < Calls; i++)
            CallBare(ours.Handle, empty);
    }

    [GlobalCleanup]
    public void End()
    {
        peer.Dispose();
        ours.Dispose();
        host.Dispose();
        Directory.Delete(folder, true);
    }

    /// <summary>
    /// NLua brings another interpreter with the same function names, which must find its own and not those of ours.
    /// </summary>
    private void StartPeer()
    {
        // These are glibc's RTLD_NOW and RTLD_DEEPBIND; the second makes a library look up names
        // in itself before the global scope.
        const int Now = 2;
        const int OwnNamesFirst = 8;
        // Must come before the first use of NLua: a library that is already loaded is not loaded
        // again, so the flags given here stay in force when NLua asks for it.
        foreach (
            string library in Directory.GetFiles(AppContext.BaseDirectory, "liblua54.so", SearchOption.AllDirectories)
        )
            dlopen(library, Now | OwnNamesFirst);
        peer = new NLua.Lua { ["node"] = new PeerNode() };
        peer.DoString(Loops);
        peerMethod = peer.GetFunction("method");
        peerProperty = peer.GetFunction("property");
        peerEmpty = peer.GetFunction("empty");
    }

    /// <summary>
    /// Native code calls this by its address, and C# can't call it directly. No exception may leave
    /// it, as there is no managed caller to catch one.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static int Bare(nint state)
    {
        node.localPositionLuaSet(
            (float)lua_tonumber(state, 1),
            (float)lua_tonumber(state, 2),
            (float)lua_tonumber(state, 3)
        );
        // The number of results left on the stack for Lua.
        return 0;
    }

    /// <summary>A call of its own each time, as a callback's is.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void CallBare(nint state, int function)
    {
        // Pushes the function by its reference, and the call pops it. With no arguments and no
        // results the stack ends as high as it began, so the loop doesn't make it grow.
        lua_rawgeti(state, Registry, function);
        lua_pcall(state, 0, 0, 0);
    }

    [LibraryImport("libc", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint dlopen(string name, int mode);

    [LibraryImport(Interpreter, StringMarshalling = StringMarshalling.Utf8)]
    private static partial void lua_setfield(nint state, int table, string name);

    [LibraryImport(Interpreter)]
    private static partial void lua_pushcclosure(
        nint state,
        delegate* unmanaged[Cdecl]<nint, int> function,
        int upvalues
    );

    [LibraryImport(Interpreter)]
    private static partial int lua_pcall(nint state, int arguments, int results, int handler);

    /// <summary>
    /// Leaving out the GC transition suits only short calls that neither block nor run managed
    /// code. A raw read runs no metamethods and qualifies; lua_pcall may run anything and must keep
    /// the transition.
    /// </summary>
    [SuppressGCTransition, LibraryImport(Interpreter)]
    private static partial void lua_rawgeti(nint state, int table, int index);

    [SuppressGCTransition, LibraryImport(Interpreter)]
    private static partial double lua_tonumber(nint state, int position);
}
