using System.Collections;
using LuaRuntime;
using VQ.Lua;
using VQ.Manager;
using VQEngine.Logger;

namespace AppFrame;

/// <summary>
/// Owns the Lua state: registers the script API on a worker thread, loads the script archives, starts the scripts and
/// calls them by name. Until registration has finished only the worker uses the state, and every call behaves as if the
/// function did not exist.
/// </summary>
public class LuaManager : Manager, IScriptHost
{
    private static readonly string[] StandardBundles =
    [
        "lua",
        "lua_library",
        "lua_stage",
        "lua_common",
        "lua_data",
        "lua_logic",
        "lua_world",
        "lua_ui",
        "lua_view",
        "lua_controller",
        "lua_misc",
        "lua_protobuf",
        "lua_external",
        "lua_external_json",
        "lua_external_lpeg",
        "lua_external_socket",
    ];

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
        RepeatCounter counts = new();
        LuaState.ErrorCaught = text =>
        {
            int count = counts.Add(text);
            if (count > 0)
                ZRBaseSDKManager.GetInstance().LogCustomEventDotLua(count == 1 ? text : $"{text}\n({count} times)");
        };
        OpenLibs();
    }

    /// <summary>Opens the native libraries that scripts may require. A missing one is logged and skipped.</summary>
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
    /// Runs the runtime's start scripts, "Main.lua" and its function "Main". From then on scripts are updated every
    /// frame.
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

    /// <summary>
    /// Loads the archives of the standard script folders without a file list. Absent ones are skipped.
    /// </summary>
    public void InitLuaBundle()
    {
        foreach (string bundle in StandardBundles)
        {
            string name = $"{AppConst.X64_X86_Path}/{bundle}{AppConst.ExtName}";
            if (File.Exists(Util.DataPath + name) || File.Exists(Util.AppContentPath() + name))
                AddLuaBundle(name);
        }
    }

    /// <summary>Throws if the file is missing or the script raises an error.</summary>
    public void DoFile(string filename) => lua!.DoFile(filename);

    /// <summary>
    /// Calls the global function with this dotted name and returns its results, or null if there is no such function.
    /// </summary>
    public object?[]? CallFunction(string funcName, params object?[] args)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        return function?.CallAll(args);
    }

    public string CallI18N(string funcName, string tableName, int id)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        try
        {
            return function?.Invoke<string, int, string>(tableName, id) ?? "";
        }
        catch (LuaException error) // the result is no text
        {
            DebugLog.Error($"{tableName}[{id}]: {error.Message}");
            return "";
        }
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

    /// <summary>Calls the function with its own name as the argument.</summary>
    public void CallI18N_Brocast(string funcName)
    {
        using LuaFunction? function = Ready?.GetFunction(funcName);
        function?.Call(funcName);
    }

    public void LuaGC() => Ready?.Collect();

    public LuaState? GetLuaState() => lua;

    /// <summary>Profiles the scripts until <see cref="DetachProfiler"/> is called.</summary>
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

    // Normally the game manager closes the state. It cannot when their shared object is destroyed and this component is
    // destroyed first, so the state is closed here as well.
    protected override void WhenDestroyed() => Close();

    /// <summary>
    /// Waits for a running registration first, because closing the state under it would crash the process.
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
