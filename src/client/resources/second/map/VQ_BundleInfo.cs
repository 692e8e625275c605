namespace VQ.Resource;

/// <summary>One archive as it is given to <see cref="VQ_BundleMap"/> for writing.</summary>
public readonly record struct VQ_BundleInfo(
    string Name,
    int Size,
    HashSet<string> Assets,
    bool BundlePersistent,
    bool CanRelease,
    HashSet<string> Dependencies
);
