/*
 * Plays through the workshop's scenes in a real client that downloads its content from a local
 * server. The constructor publishes the boot content, adds the served files, starts the server and
 * writes its address into the client's configuration, all of which must precede the client's start
 * in the test. The test then opens a scene from the menu, performs the actions and tour listed in
 * its Lua row, waits for the promised log lines and goes back. Errors that neither the row nor the
 * routine list allows make it fail. The row is held in the Lua global row, from which Column reads
 * its lists.
 */
using AppFrame;
using LuaRuntime;
using Pack;
using Player;
using SampleServer;
using Stage;
using VQEngine.Logger;

namespace Scripts.Tests;

/// <summary>
/// Runs every scene of tools/workshop as its row in scripts/Workshop/Scenes.lua says. With KEEP_PICTURES it keeps a
/// picture of each scene at the start and after the tour.
/// </summary>
public sealed class WorkshopTests : HostTest
{
    /// <summary>Frames of a tenth of a second keep the drawing cheap.</summary>
    private const float Step = 0.1f;
    /// <summary>
    /// With steps of a tenth of a second this gives the scene 0.3 seconds to react to an input.
    /// </summary>
    private const int FramesAfterInput = 3;

    private static readonly string Source = Repository.File("tools/workshop");
    private static readonly string Boot = Repository.File("content/boot");
    /// <summary>
    /// Packing happens once, on first use, and its result is shared, since xUnit creates a new
    /// instance of the class for each scene.
    /// </summary>
    private static readonly Lazy<string> Packed = new(Pack);

    private readonly ContentServer server;

    public WorkshopTests()
        : base(Packed.Value, Step, (1280, 720))
    {
        string published = Folder + "/published";
        // Anything that Publish returns fails the test before a client has started.
        Assert.Empty(Publisher.Publish([Boot], [Boot], published, "1.0.0.0"));
        foreach (string file in Directory.GetFiles(Source + "/served", "*", SearchOption.AllDirectories))
            WholeFile.Write(published + file[(Source + "/served").Length..], File.ReadAllBytes(file));
        // The server has to exist before the configuration is written, because its address goes
        // into it.
        server = new(published);
        WholeFile.Write(
            Util.DataPath + "Config/Application.ini",
            File.ReadAllText(Packed.Value + "/files/Config/Application.ini")
                .Replace(ContentServer.ThisServer, server.Address)
        );
    }

    /// <summary>Taken from the files, so that a scene without a row fails.</summary>
    public static TheoryData<string> Scenes =>
        [
            .. Directory
                .GetFiles(Source + "/scenes", "*.scene.json")
                .Select(file => Path.GetFileName(file).Split('.')[0])
                .Where(scene => scene != "Menu"),
        ];

    /// <summary>
    /// Looked up anew at each use, and usable only once the client has started and set Scripts.
    /// </summary>
    private static LuaState Lua => ApplicationFrame.Scripts!.lua!;

    [Theory, MemberData(nameof(Scenes))]
    public void A_scene_starts_and_runs_without_an_unexpected_error(string scene)
    {
        ClientProgram.Start(Host);
        StepUntil(() => SceneObject.Find("Actions") != null, "the menu");
        // The row stays in a global for the later calls. The loop does not stop at a match, so of
        // two rows for one scene the last would count.
        Lua.DoString(
            $"for _, found in ipairs(Workshop.scenes) do if found.scene == '{scene}' then row = found end end"
        );
        Assert.True(Lua["row"] is not null, $"Workshop/Scenes.lua has no row for {scene}.");
        Keep("Menu");
        // Set for each scene, so that a row without gizmos switches off what an earlier scene
        // switched on.
        Gizmos.Enabled = Lua["row.gizmos"] is true;

        Play("click Actions/" + Lua["row.title"]);
        StepUntil(() => Lua["Workshop.shown.scene"] as string == scene, scene);
        Frames(FramesAfterInput);
        Keep(scene + "-1");
        // An action's first element is its label, which is also the name of the button to click.
        foreach (string label in Column("actions", "item[1]"))
            Play("click Actions/" + label);
        foreach (string line in Column("tour"))
            Play(line);
        // These lines are required, whatever their kind, and may arrive late, so the log is
        // searched again after each step.
        foreach (string pattern in Column("logs"))
            StepUntil(() => Logged(_ => true).Any(text => Matches(text, pattern)), $"the line \"{pattern}\"");
        Keep(scene + "-2");

        Play("click Panel/Back");
        StepUntil(() => Lua["Workshop.shown.scene"] is "Menu", "the way back");
        Frames(FramesAfterInput);
        // Required lines and merely tolerated ones are both excused when they are errors.
        string[] allowed = [.. Column("logs"), .. Column("mayLog")];
        string[] errors =
        [
            .. Logged(kind => kind is LogKind.Error or LogKind.Exception or LogKind.Assert)
                .Where(text => !RoutineErrors.Include(text) && !allowed.Any(pattern => Matches(text, pattern))),
        ];
        Assert.True(errors.Length == 0, string.Join('\n', errors));
    }

    public override void Dispose()
    {
        // The client goes first, so the server is still there while it shuts down.
        base.Dispose();
        server.Dispose();
    }

    private static string Pack()
    {
        _ = typeof(Main).Assembly; // content is checked against the classes that are loaded
        return PackedContent.From(_ => { }, Boot, Repository.File("sample"), Source);
    }

    /// <summary>Returns one of the row's lists.</summary>
    private static string[] Column(string list, string value = "item") =>
        Lua.DoString<string>(
                $"local all = '' for _, item in ipairs(row.{list} or {{}}) do all = all .. {value} .. '\\n' end return all"
            )
            .Split('\n', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>
    /// Text and pattern travel as globals instead of being pasted into the code, so quotes and
    /// backslashes need no escaping. The pattern is a Lua pattern tied to the start only: "Loaded"
    /// also matches "Loaded 3 items".
    /// </summary>
    private static bool Matches(string text, string pattern)
    {
        Lua["text"] = text;
        Lua["pattern"] = "^" + pattern;
        return Lua.DoString<bool>("return text:find(pattern) ~= nil");
    }

    /// <summary>
    /// The query is turned into an array inside the lock, so callers never walk the log while it
    /// grows. Repeated texts are returned once.
    /// </summary>
    private string[] Logged(Func<LogKind, bool> wanted)
    {
        lock (Log)
            return [.. Log.Where(line => wanted(line.Kind)).Select(line => line.Text).Distinct()];
    }

    private void Play(string line)
    {
        // The replay advances once per check of the condition until it has finished, and the scene
        // then gets a few frames to respond.
        InputReplay input = InputReplay.Parse(["0 " + line]);
        StepUntil(
            () =>
            {
                input.Step();
                return input.IsDone;
            },
            line
        );
        Frames(FramesAfterInput);
    }

    private void Keep(string name)
    {
        // The variable names the folder to write to. If it is unset, empty or "new", no picture is
        // kept.
        if (Environment.GetEnvironmentVariable("KEEP_PICTURES") is { Length: > 0 } folder && folder != "new")
            File.WriteAllBytes($"{folder}/Workshop-{name}.png", Host.Graphics.Capture().EncodeToPng());
    }
}
