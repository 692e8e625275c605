namespace VQ.Resource;

/// <summary>Writes the Base64 text that <see cref="VQ_BundleInfoManager.ParseBundleMap"/> reads.</summary>
public static class VQ_BundleMap
{
    public static string ToString(IReadOnlyCollection<VQ_BundleInfo> bundles)
    {
        using MemoryStream bytes = new();
        using BinaryWriter to = new(bytes);
        to.Write(bundles.Count);
        foreach (VQ_BundleInfo bundle in bundles)
        {
            to.Write(bundle.Name);
            to.Write(bundle.Size);
            to.Write(bundle.CanRelease);
            to.Write(bundle.BundlePersistent);
            WriteNames(to, bundle.Assets);
            WriteNames(to, bundle.Dependencies);
        }
        return Convert.ToBase64String(bytes.ToArray());
    }

    private static void WriteNames(BinaryWriter to, HashSet<string> names)
    {
        to.Write(names.Count);
        foreach (string name in names)
            to.Write(name);
    }
}
