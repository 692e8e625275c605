using System.Collections.Concurrent;
using Pack;
using Packer;
using SampleServer;
using Stage;
using VQEngine.Logger;

namespace Scripts.Tests;

/// <summary>
/// The sample as its players get it: a package that holds only the boot content, and servers that have the rest. Time
/// stands still in the town unless a test lets it pass.
/// </summary>
public sealed class SampleSite : IDisposable
{
    private sealed class WatchedServer(string folder, ConcurrentQueue<string> asked) : ContentServer(folder)
    {
        protected override Task Answer(FileRequest request, Stream to, CancellationToken stop)
        {
            asked.Enqueue(Path.GetFileName(request.Path));
            return base.Answer(request, to, stop);
        }
    }

    /// <summary>What a new player does to get into the town, as lines of an input file.</summary>
    public static readonly string[] FirstSteps =
    [
        "0 click Messagebox/Image/BtnOk",
        "0 click Form/Name",
        "0 text Aria",
        "0 click Form/Enter",
    ];

    private static readonly string Packed = PackAll();

    private readonly ContentServer content;

    public SampleSite(string dataFolder)
    {
        content = new WatchedServer(Packed + "/published", Asked);
        Configure(dataFolder);
    }

    public static string Package => Packed + "/package";
    public GameServer Game { get; set; } = new();

    /// <summary>Names of the files that the content server was asked for.</summary>
    public ConcurrentQueue<string> Asked { get; } = [];

    public static bool IsRealError(string text) => !RoutineErrors.Include(text);

    /// <summary>The first start empties the data folder, so this is needed again before the second.</summary>
    public void Configure(string dataFolder) =>
        WholeFile.Write(
            dataFolder + "/hostdata/Config/Application.ini",
            File.ReadAllText(Repository.File("sample/files/Config/Application.ini"))
                .Replace(ContentServer.ThisServer, content.Address)
                .Replace(":2111", $":{Game.Port}")
        );

    private static string PackAll()
    {
        _ = typeof(Main).Assembly; // content is checked against the classes that are loaded
        string folder = Directory.CreateTempSubdirectory("sample-").FullName;
        string boot = Repository.File("content/boot");
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, true);
        string sample = Repository.File("sample");
        const string settings = "/files/Config/Application.ini";
        WholeFile.Write(folder + "/installed" + settings, File.ReadAllBytes(sample + settings));
        string[] installed = [boot, folder + "/installed"];
        Assert.Empty(ContentPacker.Pack(installed, folder + "/package"));
        Assert.Empty(Publisher.Publish(installed, [boot, sample], folder + "/published", "1.0.0.1"));
        return folder;
    }

    public void Dispose()
    {
        content.Dispose();
        Game.Dispose();
    }
}
