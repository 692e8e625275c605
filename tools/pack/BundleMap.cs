using Packer;
using VQ.Resource;

namespace Pack;

/// <summary>Writes the bundle map of packed archives. The client may close any that is not permanent early.</summary>
public static class BundleMap
{
    public static string Write(IEnumerable<ArchiveListing> archives) =>
        VQ_BundleMap.ToString([
            .. archives.Select(archive => new VQ_BundleInfo(
                archive.File,
                archive.Size,
                [.. archive.Assets],
                BundlePersistent: archive.IsPermanent,
                CanRelease: !archive.IsPermanent,
                [.. archive.Dependencies]
            )),
        ]);
}
