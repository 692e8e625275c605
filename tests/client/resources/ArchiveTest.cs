using Packer;
using Stage;
using VQ.AB;
using VQ.IO;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// Packs content into archives for one test and starts the resource managers. The packaged resources are removed, so
/// that assets can only come from open archives.
/// </summary>
public abstract class ArchiveTest : HostTest
{
    protected const string Key = "sixteen letters!";
    private static readonly string Ini = $"[Engine]\nAssetKey={Key}\n";
    protected readonly VQ_ResourceManager_AB Resources;

    protected ArchiveTest(params (string Path, string Text)[] sources)
        : base(Pack(sources))
    {
        Host.TargetFrameRate = 30;
        VQ_Config.GetInstance().LoadConfigINI(System.Text.Encoding.UTF8.GetBytes(Ini));
        VQ_ResourceManager.EnableUseBundle = true;
        Resources = VQ_ResourceManager_AB.GetInstance();
        Resources.Init(null);
    }

    private string Root => Path.GetDirectoryName(Host.Options.Content)!;

    protected string Packaged(string name) =>
        Path.Combine(Host.Options.Content, "files/AssetArchives", name + ".bundle");

    /// <summary>A path that ends in ".png" gives a small picture.</summary>
    internal static void Write(string folder, IEnumerable<(string Path, string Text)> sources)
    {
        foreach (var (path, text) in sources)
            if (path.EndsWith(".png"))
                WholeFile.Write(Path.Combine(folder, path), new Texture2D(4, 2).EncodeToPng());
            else
                WholeFile.Write(Path.Combine(folder, path), text);
    }

    private static string Pack((string Path, string Text)[] sources)
    {
        string root = Directory.CreateTempSubdirectory("stage-archives-").FullName;
        Write(Path.Combine(root, "source"), sources.Append(("files/Config/Application.ini", Ini)));
        Assert.Empty(ContentPacker.Pack([Path.Combine(root, "source")], Path.Combine(root, "out")));
        File.Delete(Path.Combine(root, "out", "resources.pack"));
        return Path.Combine(root, "out");
    }

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(Root, true);
    }

    /// <summary>The reference counts of assets and of archives, by name. Assets of one name are added up.</summary>
    protected (Dictionary<string, int> Assets, Dictionary<string, int> Archives) Counts()
    {
        string assets = Resources.ToString();
        return (Read(assets), Read(Log.Last(line => line.Text.StartsWith("[ VQ_BundleLoader ]")).Text));
    }

    private static Dictionary<string, int> Read(string report) =>
        report
            .Split('\n')[1..^1]
            .Select(line => line.Split(" | "))
            .GroupBy(part => part[1], part => int.Parse(part[0]))
            .ToDictionary(counts => counts.Key, counts => counts.Sum());

    /// <summary>The number of open archive files, including any that the managers have lost track of.</summary>
    protected static int OpenFiles => ObjectTable.OfType<AssetArchive>().Count;
}
