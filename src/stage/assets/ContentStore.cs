using Stage.Content;

namespace Stage.Assets;

/// <summary>The packaged content of a program: scenes, and resources by path name.</summary>
public sealed class ContentStore : IDisposable
{
    /// <summary>Where the packer puts all packaged resources, in the content's folder.</summary>
    public const string PackName = "resources.pack";

    private readonly AssetLibrary? library;

    /// <param name="key">The text of the key that the packer used, if any.</param>
    public ContentStore(string folder, string? key = null)
    {
        Folder = folder;
        string pack = Path.Combine(folder, PackName);
        if (!File.Exists(pack))
            return;
        try
        {
            library = new AssetLibrary(
                PackFile.Open(pack, key is null ? null : PackFile.KeyOf(key)),
                path => path,
                (_, _) => null,
                _ => []
            );
        }
        catch (InvalidDataException error)
        {
            throw new InvalidDataException($"{pack} cannot be read: {error.Message}", error);
        }
    }

    public string Folder { get; }

    /// <summary>The scenes in the order of their load index. The program starts with the first.</summary>
    public IEnumerable<string> SceneNames =>
        library?.Entries.Where(e => e.Type == AssetLibrary.SceneType).Select(e => e.Path) ?? [];

    /// <summary>
    /// Loads the scene's root objects, detached from any scene. Returns null if there is no scene of that name.
    /// </summary>
    public PendingLoad<SceneObject[]>? OpenScene(string name) => library?.OpenScene(name);

    /// <summary>
    /// Returns null if there is no asset of that path and type. Paths are case-sensitive and may contain "/".
    /// </summary>
    public StageObject? Load(string path, Type type) =>
        type == typeof(Shader) ? Shader.Find(path) : library?.Load(path, type);

    public PendingLoad<StageObject?> LoadAsync(string path, Type type) =>
        type != typeof(Shader) && library is not null
            ? library.LoadAsync(path, type)
            : LoadQueue.Done(Load(path, type));

    public StageObject[] LoadAll(string path, Type type) => library?.LoadAll(path, type) ?? [];

    internal AssetLibrary? Library => library;

    public void Dispose() => library?.Dispose();
}
