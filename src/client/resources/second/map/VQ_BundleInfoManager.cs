using VQ.AB;

namespace VQ.Resource;

/// <summary>Holds the bundle map: which archives exist, which assets they hold, and what they depend on.</summary>
public class VQ_BundleInfoManager : VQ_Singleton<VQ_BundleInfoManager>
{
    public const string BUNDLEMAP_FILE = "bundlemap.map.txt";
    public const string MainArchiveFolder = "AssetArchives";

    private readonly string downloadedFolder = $"{Util.DataPath}{MainArchiveFolder}/";
    private readonly string packagedFolder = $"{Util.AppContentPath()}{MainArchiveFolder}/";
    private readonly VQ_ResBundleList m_ResBundleList = new();
    private readonly VQ_ResIdxMap m_ResIdxMap = new();

    /// <summary>
    /// Returns the path of the downloaded file if it exists, or else of the packaged one. Returns "" for a name that
    /// leads out of the archive folder.
    /// </summary>
    public string GetFinalBundlePath(string bundleName)
    {
        string? downloaded = FileAddress.Within(downloadedFolder, bundleName);
        return File.Exists(downloaded) ? downloaded : FileAddress.Within(packagedFolder, bundleName) ?? "";
    }

    /// <summary>Returns "" for an unknown asset.</summary>
    public string GetBundleName(string assetName) => m_ResIdxMap.GetBundleName(assetName);

    public VQ_Bundle? GetBundle(string bundleName) => m_ResBundleList.GetBundle(bundleName);

    public VQ_Bundle RegisterBundle(string bundleName, int size, bool canRelease, bool persistent) =>
        m_ResBundleList.RegisterBundle(bundleName, size, canRelease, persistent);

    public void RegisterBundleAsset(string assetName, string bundleName, int size, bool canRelease, bool persistent)
    {
        m_ResBundleList.RegisterBundleAsset(assetName, bundleName, size, canRelease, persistent);
        m_ResIdxMap.RegisterResIdx(assetName, bundleName);
    }

    public void Clear()
    {
        m_ResBundleList.ClearBundle();
        m_ResIdxMap.ClearResIdx();
    }

    /// <summary>Replaces the map.</summary>
    /// <exception cref="InvalidDataException">The text is damaged. The map is then empty.</exception>
    public void ParseBundleMap(string? text)
    {
        Clear();
        if (string.IsNullOrWhiteSpace(text))
            return;
        try
        {
            using BinaryReader from = new(new MemoryStream(Convert.FromBase64String(text)));
            for (int left = from.ReadInt32(); left > 0; left--)
                ReadBundle(from);
        }
        catch (Exception error) when (error is FormatException or IOException)
        {
            Clear();
            throw new InvalidDataException("The bundle map is damaged: " + error.Message, error);
        }
    }

    /// <summary>Returns the members of the dependency cycle that the archive is in, itself included, or none.</summary>
    internal HashSet<string> CycleOf(string bundleName) =>
        DependencyCycle.Of(bundleName, name => GetBundle(name)?.DependsOn ?? []);

    /// <summary>A name that occurs twice keeps its first size and takes its last flags.</summary>
    private void ReadBundle(BinaryReader from)
    {
        string name = from.ReadString();
        int size = from.ReadInt32();
        bool canRelease = from.ReadBoolean();
        bool persistent = from.ReadBoolean();
        VQ_Bundle bundle = RegisterBundle(name, size, canRelease, persistent);
        (bundle.m_CanReleased, bundle.m_BundlePersistent) = (canRelease, persistent);
        for (int left = from.ReadInt32(); left > 0; left--)
            RegisterBundleAsset(from.ReadString(), name, size, canRelease, persistent);
        for (int left = from.ReadInt32(); left > 0; left--)
            bundle.DependsOn.Add(from.ReadString());
    }
}
