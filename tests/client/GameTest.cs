using AppFrame;
using LuaRuntime;
using Packer;
using Player;
using Stage;

namespace Client.Tests;

/// <summary>
/// The real program on the content that every game starts from, with a test's own sources over it. A local server
/// answers that there is nothing to update.
/// </summary>
public abstract class GameTest : HostTest
{
    /// <summary>Scripts print this before what a test shall see.</summary>
    private const string Mark = "> ";

    private const string Versions = """
        Versions:
          1.0.0:
            Name: 1.0.0
            RemotRootPath: 1.0.0
            IsRedirect: true
            PlatformInfos:
            - Name: Android
              HotNumber: 0
              HotCount: 1
        General:
          HttpTimeout: 5
          HttpReadWriteTimeoutTimeout: 10
          HandleMessageMultiple: 1
          CDNS:
          - http://127.0.0.1:1
        """;

    private static readonly (string, string)[] Scripts =
    [
        ("scripts/Main.lua", "function Main() end"),
        // A window may gain or lose the focus at any time, since all tests share one display.
        (
            "scripts/Logic/GameMain.lua",
            "GameMain = { StartUp = function() print('> StartUp') end, OnApplicationFocus = function() end }"
        ),
        ("scripts/Logic/Network.lua", "Network = {}"),
    ];

    [PerProcess]
    private static readonly Dictionary<string, string> Packed = [];

    private readonly LocalServer server = new(request =>
        (200, request.Path.Contains("_NFT") ? "Versions:\n  1.0.0:\n    Name: 1.0.0\n" : Versions)
    );

    /// <param name="sources">
    /// Content sources by path. "scripts/Logic/GameMain.lua" must print "> StartUp" when the game starts.
    /// </param>
    protected GameTest(params (string Path, string Text)[] sources)
        : this(null, sources) { }

    /// <param name="size">The size of the window, or null to run headless.</param>
    protected GameTest((int Width, int Height)? size, params (string Path, string Text)[] sources)
        : base(Pack([.. Scripts, .. sources]), size: size)
    {
        Configure(Host.Options.Data, text => text);
    }

    /// <summary>
    /// Writes a configuration into a data folder that points the program to the local server.
    /// </summary>
    protected void Configure(string dataFolder, Func<string, string> change)
    {
        string ini = File.ReadAllText(Host.Options.Content + "/files/Config/Application.ini")
            .Replace("http://localhost:6688/", server.Address);
        WholeFile.Write(dataFolder + "/hostdata/Config/Application.ini", change(ini));
    }

    /// <summary>
    /// Puts a game where an update would, with archives on. The package then needs none of it.
    /// </summary>
    /// <param name="settings">Lines for the section "Engine" of the configuration.</param>
    protected void Download(string settings, params string[] sources)
    {
        string packed = Path.Combine(Folder, "packed");
        Assert.Empty(ContentPacker.Pack([Repository.File("content/boot"), .. sources], packed));
        string data = Host.Options.Data + "/hostdata/";
        foreach (string part in Directory.EnumerateDirectories(packed + "/files"))
            if (Path.GetFileName(part) != "Config")
                Directory.Move(part, data + Path.GetFileName(part));
        File.Move(packed + "/files/vq_manifest.bundle", data + "vq_manifest.bundle");
        Configure(
            Host.Options.Data,
            ini =>
                ini.Replace("EnableUseBundle = false", "EnableUseBundle = true")
                    .Replace("[Engine]", "[Engine]\n" + settings)
        );
        StoredSettings.SetString("Local_PackageVersion", "1.0.0"); // or the first start empties the data folder
    }

    private static string Pack((string Path, string Text)[] sources)
    {
        string key = string.Join('\0', sources);
        if (Packed.TryGetValue(key, out string? content))
            return content;
        _ = typeof(Main).Assembly; // content is checked against the classes that are loaded
        string folder = Directory.CreateTempSubdirectory("game-test-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, true);
        foreach (var (path, text) in sources)
        {
            string file = Path.Combine(folder, "sources", path);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, text);
        }
        content = Path.Combine(folder, "content");
        Assert.Empty(ContentPacker.Pack([Repository.File("content/boot"), Path.Combine(folder, "sources")], content));
        return Packed[key] = content;
    }

    protected LuaState Lua => ApplicationFrame.GetManager<LuaManager>("LuaManager")!.lua!;

    /// <summary>What scripts printed behind "> ".</summary>
    protected string[] Heard
    {
        get
        {
            lock (Log)
                return [.. Log.Where(line => line.Text.StartsWith(Mark)).Select(line => line.Text[Mark.Length..])];
        }
    }

    /// <summary>Runs the program until the scripts have started.</summary>
    protected void StartGame(Phone.PhoneWorld? phone = null)
    {
        ClientProgram.Start(Host, phone);
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }
}
