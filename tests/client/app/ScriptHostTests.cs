/*
 * Checks how the script host finds, loads and runs Lua scripts from archives, without the update
 * and the scenes of a full start. Start does the work for most tests: it writes the scripts, packs
 * them, adds the archives, waits for the registration of the API and runs Main.lua. Tests of the
 * time before that, or of the standard archives, call the LuaManager themselves.
 * ScriptRegistry.Api is static, so the constructor sets it before each test and Dispose clears it.
 */
using AppFrame;
using LuaRuntime;
using Packer;
using Stage;
using VQ.Lua;
using VQ.Manager;

namespace Client.Tests;

/// <summary>The script host with packed scripts, but without the rest of the start.</summary>
public sealed class ScriptHostTests : HostTest
{
    private readonly LuaManager scripts;

    public ScriptHostTests()
    {
        // An empty API lets the registration finish with nothing to bind. Tests of the
        // registration itself put their own in its place before they call Register.
        ScriptRegistry.Api = _ => { };
        VQ_LoomManager.GetInstance().Init();
        scripts = new SceneObject("GameManager").AddComponent<LuaManager>();
    }

    /// <summary>
    /// Takes the text of Main.lua and any further scripts with paths below "scripts". Runtime.lua
    /// is added empty. When it returns, Main.lua and its function Main, if there is one, have run
    /// and the state can be used.
    /// </summary>
    private void Start(string main, params (string Path, string Text)[] more)
    {
        string sources = Path.Combine(Folder, "sources");
        foreach (var (path, text) in more.Append(("Main.lua", main)).Append(("Runtime.lua", "")))
        {
            string file = Path.Combine(sources, "scripts", path);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, text);
        }
        // The packer returns its complaints, so an empty result means that it had none.
        Assert.Empty(ContentPacker.Pack([sources], Host.Options.Content));
        // The packer decides how many archives there are: scripts below Logic go into one of their
        // own, lua_logic, so the folder is listed rather than naming them here.
        foreach (string archive in Directory.GetFiles(Host.Options.Content + "/files/lua/x64"))
            scripts.AddLuaBundle("lua/x64/" + Path.GetFileName(archive));
        bool registered = false;
        scripts.Register(() => registered = true);
        // The registration finishes in a later frame, and until then calls do not reach the state,
        // so InitStart has to wait for it.
        StepUntil(() => registered, "the registration");
        scripts.InitStart();
    }

    [Fact]
    public void Script_names_lead_to_archives()
    {
        Start("ran = 'main'; function Main() ran = ran .. ' Main' end", ("Logic/Deep/Bag.lua", "ran = ran .. ' bag'"));
        scripts.DoFile("Logic/Deep/Bag");
        Assert.Equal("main Main bag", scripts.lua!["ran"]);
        LuaException missing = Assert.Throws<LuaException>(() => scripts.DoFile("Logic/None"));
        Assert.Contains("Logic/None", missing.Message);
    }

    [Fact]
    public void A_script_is_one_module_however_its_name_is_spelled()
    {
        Start("", ("Logic/Bag.lua", "loads = (loads or 0) + 1 return {}"), ("Logic/Pot.lua", "return 'script'"));
        List<string> hints = [];
        DebugLog.Hinted += hints.Add;
        // The slash, the dot and the ending .lua lead to one module, and so does other case,
        // though that alone causes a hint. Clearing the dotted entry makes the spelling with the
        // slash load anew, so loads becomes 2. A preloaded class keeps its dotted name to itself:
        // the script of the same path is still reached with the slash.
        scripts.lua!.DoString(
            """
            local bag = require 'Logic/Bag'
            for _, name in ipairs { 'Logic.Bag', 'Logic/Bag.lua', 'logic.bag' } do assert(require(name) == bag, name) end
            assert(package.loaded['Logic/Bag'] == bag and loads == 1)
            package.loaded['Logic.Bag'] = nil
            assert(require 'Logic/Bag' ~= bag and loads == 2)

            package.preload['Logic.Pot'] = function() return 'class' end
            assert(require 'Logic/Pot' == 'script' and require 'Logic.Pot' == 'class')
            """
        );
        // The event is static, so a handler left behind would go on collecting hints from later
        // tests.
        DebugLog.Hinted -= hints.Add;
        Assert.Contains("\"logic.bag\"", Assert.Single(hints));
    }

    [Fact]
    public void The_standard_archives_load_without_a_list_and_absent_ones_are_skipped()
    {
        Write("standard/scripts/Logic/Bag.lua", "");
        // Write returns the source folder, so this one call adds Main.lua and names the folder to
        // pack, with the Logic script already in it. That gives two archives, hence the two lines
        // expected in the log.
        Assert.Empty(ContentPacker.Pack([Write("standard/scripts/Main.lua", "")], Host.Options.Content));
        scripts.InitLuaBundle();
        Assert.True(scripts.loader!.LuaBundleIsLoaded("lua") && scripts.loader.LuaBundleIsLoaded("lua_logic"));
        Assert.Equal(2, Log.Count(line => line.Text.StartsWith("AddBundle")));
    }

    [Fact]
    public void Scripts_find_the_native_libraries() =>
        Start(
            "for _, name in ipairs { 'pb', 'lpeg', 'bit', 'socket.core', 'cjson', 'cjson.safe' } do assert(type(require(name)) == 'table', name) end"
        );

    [Fact]
    public void A_copy_in_the_data_folder_wins_and_the_other_processors_is_left_out()
    {
        Start("which = 'packaged'");
        string own = Util.DataPath + "lua/x64/lua.stage3d";
        // Packed into a content folder of its own, because the packaged archive has to stay as it
        // is for the comparison.
        Assert.Empty(
            ContentPacker.Pack(
                [Write("other/scripts/Main.lua", "which = 'own'")],
                Path.Combine(Folder, "other-content")
            )
        );
        Directory.CreateDirectory(Path.GetDirectoryName(own)!);
        File.Copy(Path.Combine(Folder, "other-content/files/lua/x64/lua.stage3d"), own);
        // The name with x86 belongs to the other processor, so nothing is loaded and Main.lua
        // still comes from the archive that Start added.
        scripts.AddLuaBundle("lua/x86/lua.stage3d");
        scripts.DoFile("Main.lua");
        Assert.Equal("packaged", scripts.lua!["which"]);
        // Adding an archive under a name already loaded replaces it, and this time the copy in the
        // data folder is found first. DoFile then runs the new script.
        Routine load = scripts.StartRoutine(scripts.AddLuaBundleAsync("lua/x64/lua.stage3d"));
        StepUntil(() => load.IsDone);
        scripts.DoFile("Main.lua");
        Assert.Equal("own", scripts.lua["which"]);
    }

    /// <summary>
    /// The share mode decides what the loader meets while the test holds the file: with Read it can
    /// open the file and finds no archive in it, with None the opening itself fails.
    /// </summary>
    [Theory]
    [InlineData(FileShare.Read)] // damaged
    [InlineData(FileShare.None)] // unreadable
    public void An_archive_that_does_not_load_takes_its_scripts_along_and_nothing_else(FileShare share)
    {
        Start("", ("Logic/Bag.lua", ""));
        const string name = "lua/x64/lua_logic.stage3d";
        // Start has already loaded a good packaged archive of this name. The bad copy takes
        // precedence, so afterwards the scripts of Logic are gone, while Main.lua in its other
        // archive still runs.
        WholeFile.Write(Util.DataPath + name, "no archive");
        using FileStream held = new(Util.DataPath + name, FileMode.Open, FileAccess.Read, share);
        bool wentOn = false;
        scripts.StartRoutine(Load());
        StepUntil(() => wentOn, "the step after the load");
        Assert.Contains(Log, line => line.Text.Contains($"The archive {Util.DataPath}{name} does not open"));
        Assert.Throws<LuaException>(() => scripts.DoFile("Logic/Bag"));
        scripts.DoFile("Main.lua");

        // Waits for the load as a caller would. The line after the yield is reached only if the
        // failure does not break off the routine that waits.
        System.Collections.IEnumerator Load()
        {
            yield return scripts.AddLuaBundleAsync(name);
            wentOn = true;
        }
    }

    /// <summary>
    /// Returns the first folder of the path, not the file: "other/scripts/Main.lua" gives the
    /// folder "other", which is what the packer takes as a source.
    /// </summary>
    private string Write(string path, string text)
    {
        string file = Path.Combine(Folder, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
        return Path.Combine(Folder, path.Split('/')[0]);
    }

    [Fact]
    public void Until_the_api_is_registered_no_call_reaches_the_state()
    {
        using ManualResetEventSlim go = new();
        // The API is registered on another thread, so waiting here does not block the test. It
        // holds the registration open until go is set.
        ScriptRegistry.Api = state =>
        {
            go.Wait();
            state.DoString("function f() return 1 end");
        };
        bool registered = false;
        Log.Clear();
        scripts.Register(() => registered = true);
        // While the registration runs, a call gives null, a text lookup gives an empty string and
        // a collection does nothing. The log was cleared before, so its being empty shows that
        // none of them complains.
        Assert.Null(scripts.CallFunction("f"));
        Assert.Equal("", scripts.CallI18N("f", "", 1));
        scripts.LuaGC();
        Assert.Empty(Log);
        go.Set();
        StepUntil(() => registered);
        // Lua numbers arrive as double, hence 1.0.
        Assert.Equal([1.0], scripts.CallFunction("f"));
    }

    [Fact]
    public void A_registration_that_fails_is_told()
    {
        // The exception arises away from the test's own call, so it has to come back through the
        // second callback. It must be in the log as well.
        ScriptRegistry.Api = _ => throw new InvalidOperationException("no such class");
        Exception? told = null;
        scripts.Register(() => Assert.Fail("It did not finish."), error => told = error);
        StepUntil(() => told is not null);
        Assert.Contains(Log, line => line.Kind == LogKind.Exception && line.Text.Contains("no such class"));
    }

    [Fact]
    public void States_are_entered_left_and_kept_running()
    {
        Start(
            """
            seen = ''
            kinds = { A = 1, B = 2 }
            states = { A_Enter = function() seen = seen .. '+A ' end, A_Exit = function() seen = seen .. '-A ' end, B_Update = function() seen = seen .. 'B ' end }
            """
        );
        VQ_FMS machine = new SceneObject("Fox").AddComponent<VQ_FMS>();
        machine.InitFMS(scripts.lua!.GetTable("kinds")!, scripts.lua.GetTable("states")!);
        // Entering the first state leaves no last one, shown as null and -1. Changing to the
        // current state leaves and enters it again. The value 3 has no name in kinds and is
        // ignored, or A would not be the last state at the end. B has just an Update, which runs
        // once in each of the two frames.
        machine.ChangeState(1);
        Assert.Equal((null, -1), (machine.LastState, machine.LastStateValue));
        machine.ChangeState(1);
        machine.ChangeState(3);
        machine.ChangeState(2);
        Frames(2);
        Assert.Equal("+A -A +A -A B B ", scripts.lua["seen"]);
        Assert.Equal(("A", "B", 1, 2), (machine.LastState, machine.State, machine.LastStateValue, machine.StateValue));
    }

    /// <summary>
    /// The script state is closed before the host that it runs in is taken down by the base class.
    /// </summary>
    public override void Dispose()
    {
        scripts.Close();
        ScriptRegistry.Api = null;
        base.Dispose();
    }
}
