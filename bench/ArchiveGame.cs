/*
 * Sets up a complete game for a benchmark: the constructor writes and packs the sources, starts a
 * host on the result, loads the configuration, switches resources to bundles and binds the
 * scripts. Callers then drive it through Step and end with Dispose, which also deletes the folder.
 */
using LuaRuntime;
using Packer;
using ScriptApi;
using Stage;
using VQ.AB;
using VQ.IO;
using VQ.Manager;
using VQ.TCP;

namespace Bench;

/// <summary>A headless host at 30 frames a second, with sources packed into encrypted archives, and scripts.</summary>
internal sealed class ArchiveGame : IDisposable
{
    private const string Ini = "[Engine]\nAssetKey=sixteen letters!\n";

    public ArchiveGame(IEnumerable<(string Path, string Text)> sources)
    {
        // The same text is packed here and passed to LoadConfigINI below, so both sides work with
        // the same settings.
        foreach (var (path, text) in sources.Append(("files/Config/Application.ini", Ini)))
            WholeFile.Write($"{Folder}/sources/{path}", text);
        if (ContentPacker.Pack([Folder + "/sources"], Folder + "/content") is [var error, ..])
            throw new InvalidDataException(error.ToString());
        // Removed between packing and creating the host, so the host never sees it.
        File.Delete(Folder + "/content/resources.pack");
        Host = new(new HostOptions(Folder + "/content", Folder + "/data") { Step = 1f / 30 }) { TargetFrameRate = 30 };
        VQ_Config.GetInstance().LoadConfigINI(System.Text.Encoding.UTF8.GetBytes(Ini));
        VQ_ResourceManager.EnableUseBundle = true;
        VQ_ResourceManager_AB.GetInstance().Init(null);

        Scripts = new();
        LuaBinder.Install();
        LuaBinder.Bind(Scripts);
        DelegateFactory.Init();
    }

    /// <summary>
    /// Property initializers run before the constructor's body, which already needs this path.
    /// </summary>
    public string Folder { get; } = Directory.CreateTempSubdirectory("bench-").FullName;
    public StageHost Host { get; }
    public LuaState Scripts { get; }

    public static void Connect(EchoServer server)
    {
        GameSocket.HandleMessageMultiple = 1;
        GameSocket.GetInstance().SetWorldAddr("127.0.0.1", server.Address.Port);
        GameSocket.GetInstance().ConnectWorld();
        // Accept blocks until a client has connected, so on this one thread it has to follow
        // ConnectWorld.
        server.Accept();
    }

    /// <summary>One frame, with the part that the game's script host adds to it.</summary>
    public void Step()
    {
        Host.Step();
        Scripts.ReleaseQueued();
        Scripts.StepCollector();
    }

    public void Dispose()
    {
        Host.Dispose();
        Scripts.Dispose();
        // Last, once the host that works in this folder is gone.
        Directory.Delete(Folder, true);
    }
}
