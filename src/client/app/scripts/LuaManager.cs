using System.Collections;
using LuaRuntime;
using VQ.Lua;
using VQ.Manager;

namespace AppFrame;

/// <summary>
/// Owns the script state: registers the script API on a worker, loads the script archives, starts the scripts and calls
/// them by name. Until the registration has finished the worker alone uses the state, and every call is answered as if
/// the scripts had no such function.
/// </summary>
public class LuaManager : Manager, IScriptHost
{
    private readonly ManualResetEventSlim isFree = new(true);
    private bool isRegistered;
    private LuaTable? profiler;

    public LuaState? lua { get; private set; }
    public LuaLoader? loader { get; private set; }
    public ScriptBeat? loop { get; private set; }

    private LuaState? Ready => isRegistered ? lua : null;

    protected override void WhenCreated()
    {
        loader = new LuaLoader();
        lua = new LuaState();
        LuaState.ErrorCaught = text => ZRBaseSDKManager.GetInstance().LogCustomEventDotLua(text);
        OpenLibs();
    }

    /// <summary>
    /// The native libraries that scripts may require. One that the machine lacks is logged and leaves the others.
    /// </summary>
    public void OpenLibs()
    {
        foreach (string module in new[] { "pb", "lpeg", "bit", "socket.core", "cjson", "cjson.safe" })
            DebugLog.Guard(() => lua!.OpenNative(module));
    }

    /// <summary>
    /// Registers the script API on a worker. Afterwards one of the two actions runs on the main thread.
    /// </summary>
    public void Register(Action? finish, Action<Exception>? failure = null)
    {
        LuaState state = lua ?? throw new InvalidOperationException("The script interpreter did not start.");
        VQ_LoomManager pool = VQ_LoomManager.GetInstance();
        isFree.Reset();
        pool.RunAsync(() =>
        {
            try
            {
                Bind(state);
                pool.QueueOnMainThread(HandBack);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
                pool.QueueOnMainThread(() => failure?.Invoke(error));
            }
            finally
            {
                isFree.Set();
            }
        });

        void HandBack()
        {
            isRegistered = true;
            finish?.Invoke();
        }
    }

    private void Bind(LuaState state)
    {
        Action<LuaState> api =
            ScriptRegistry.Api ?? throw new InvalidOperationException("The program has no script API.");
        api(state);
        DelegateFactory.Init();
        ScriptRoutines.Register(state, this);
    }

    /// <summary>
    /// Runs the runtime's start scripts, "Main.lua" and its function "Main"; from then on scripts hear every frame.
    /// </summary>
    public void InitStart()
    {
        InitLuaPath();
        lua!.Start();
        StartMain();
        StartLooper();
    }

    private void InitLuaPath() => loader!.AddSearchPath(Util.DataPath + AppConst.X64_X86_Path);

    private void StartMain()
    {
        DoFile("Main.lua");
        using LuaFunction? main = lua!.GetFunction("Main");
        main?.Call();
    }

    private void StartLooper()
    {
        loop = Owner.AddComponent<ScriptBeat>();
        loop.State = lua;
    }

    private bool IsForThisProcessor(string name) => loader!.beZip && name.Contains(AppConst.X64_X86_Path);

    public void AddLuaBundle(string name)
    {
        if (IsForThisProcessor(name))
            loader!.AddBundle(name);
    }

    public IEnumerator AddLuaBundleAsync(string name)
    {
        if (IsForThisProcessor(name))
            yield return loader!.AddBundleAsync(name);
    }

    /// <summary>Raises an error for a missing file and for whatever the script raises.</summary>
    public void DoFile(string filename) => lua!.DoFile(filename);

    /// <summary>The results of the global function of that dotted name; none when there is no such function.</summary>
    public object?[]? CallFunction(string funcName, params object?[] args)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        return function?.CallAll(args);
    }

    public string CallI18N(string funcName, string tableName, int id)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        return function?.Invoke<string, int, string>(tableName, id) ?? "";
    }

    public string CallI18N_Format(string funcName, string format, params object?[] args) =>
        CallFunction(funcName, [format, .. args]) is [{ } text, ..] ? text.ToString() ?? "" : "";

    public void CallI18N_AddListener(string funcName, int hashCode, Action callback)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        function?.Call(hashCode, callback);
    }

    public void CallI18N_RemoveListener(string funcName, int hashCode)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        function?.Call(hashCode);
    }

    /// <summary>The function gets its own name.</summary>
    public void CallI18N_Brocast(string funcName)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        function?.Call(funcName);
    }

    public void LuaGC() => Ready?.Collect();

    public LuaState? GetLuaState() => lua;

    /// <summary>Counts where scripts spend their time, until <see cref="DetachProfiler"/>.</summary>
    public void AttachProfiler()
    {
        if (profiler is not null)
            return;
        profiler = lua!.Require<LuaTable>("Profiler");
        VQ_CallLuaFace.CallMemberOnce(profiler, "start");
    }

    public void DetachProfiler()
    {
        if (profiler is null)
            return;
        VQ_CallLuaFace.CallMemberOnce(profiler, "stop");
        profiler.Dispose();
        profiler = null;
        LuaProfiler.Clear();
    }

    // The game manager closes the state, but finds no script host when their common object goes and this component goes
    // first.
    protected override void WhenDestroyed() => Close();

    /// <summary>
    /// A registration that still runs is waited for: closing the state under it would end the process.
    /// </summary>
    public void Close()
    {
        isFree.Wait();
        if (loop != null)
            Destroy(loop);
        loop = null;
        lua?.Dispose();
        lua = null;
        loader = null;
        LuaState.ErrorCaught = null;
    }
}
