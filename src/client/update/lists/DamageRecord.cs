using AppFrame;
using VQ.AB;

namespace VQ.Manager;

/// <summary>
/// Remembers which downloaded files could not be read. The next update checks them, in this start or the next, and
/// fetches those that are damaged again.
/// </summary>
internal static partial class DamageRecord
{
    private const string FileName = "damaged.txt";

    [PerHost]
    private static readonly HashSet<string> reported = [];

    private static string RecordPath => Util.DataPath + FileName;

    /// <summary>True if a downloaded file was found damaged since the last update.</summary>
    public static bool IsOpen
    {
        get
        {
            lock (reported)
                return reported.Count > 0;
        }
    }

    public static void Begin()
    {
        DamagedFile.Found -= Add;
        DamagedFile.Found += Add;
    }

    /// <summary>Thread-safe. Files outside the data folder are ignored, since no update replaces them.</summary>
    private static void Add(string path)
    {
        string folder = Path.GetFullPath(Util.DataPath);
        string file = Path.GetFullPath(FileAddress.Resolve(path));
        if (!file.StartsWith(folder, StringComparison.Ordinal))
            return;
        string name = file[folder.Length..];
        lock (reported)
        {
            if (!reported.Add(name))
                return;
            DebugLog.Error($"{name} is damaged. The next start fetches it again.");
            DebugLog.Guard(() => File.AppendAllText(RecordPath, name + "\n"));
        }
        if (IsNeededToGoOn(name))
            StageHost.Current.Queue.Post(() => StartFailure.Show($"{name} cannot be read."));
    }

    /// <summary>Without such a file the scripts wait for a scene that never comes, behind their loading picture.</summary>
    private static bool IsNeededToGoOn(string name) =>
        name.EndsWith(VQ_BundleLoader.C_SenceSuffix, StringComparison.Ordinal)
        || name.Equals(
            VQ_BundleLoader.ManifestBundle + VQ_BundleLoader.C_BundleSuffix,
            StringComparison.OrdinalIgnoreCase
        );

    /// <summary>Returns the names of the reported files, relative to the data folder.</summary>
    public static HashSet<string> Read()
    {
        lock (reported)
            return [.. FileUtil.ReadLines(RecordPath), .. reported];
    }

    /// <summary>Call this when the reported files have been checked.</summary>
    public static void Clear()
    {
        lock (reported)
        {
            reported.Clear();
            DebugLog.Guard(() => FileUtil.DeleteFile(RecordPath));
        }
    }
}
