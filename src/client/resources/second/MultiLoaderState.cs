namespace VQ.Resource;

/// <summary>
/// The steps of a <see cref="VQ_BundleLoader"/>. It waits for dependencies during <see cref="Preload"/>.
/// </summary>
public enum MultiLoaderState
{
    None = 0,
    Preload = 1,
    Load = 2,
    Done = 3,
}
