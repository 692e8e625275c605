namespace Stage;

/// <summary>
/// The stage's own manifest: each archive's hash and dependencies, by file name. It is stored in an archive of its own
/// under <see cref="AssetName"/>.
/// </summary>
public sealed class ArchiveManifest : DataAsset
{
    public const string AssetName = "ArchiveManifest";

    public struct Entry
    {
        public string File;
        public string Hash;
        public string[] Dependencies;
    }

    public List<Entry> Archives = [];

    /// <summary>Returns "" for an archive that is not listed.</summary>
    public string GetHash(string file) => Find(file).Hash ?? "";

    /// <summary>Returns the archive's transitive dependencies, without duplicates.</summary>
    public string[] GetAllDependencies(string file)
    {
        List<string> all = [file];
        for (int i = 0; i < all.Count; i++)
            all.AddRange([.. (Find(all[i]).Dependencies ?? []).Except(all)]);
        return [.. all.Skip(1)];
    }

    private Entry Find(string file) => Archives.Find(entry => entry.File == file);
}
