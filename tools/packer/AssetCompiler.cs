using Stage;
using Stage.Content;
using Stage.Graphics;

namespace Packer;

/// <summary>
/// Compiles all sources, each with the compiler that <see cref="AssetKinds"/> names for it, and offers those compilers
/// what they share.
/// </summary>
internal sealed class AssetCompiler(Sources sources)
{
    private const string DataEnding = ".asset.json";

    private readonly Queue<(string Path, Func<IEnumerable<PackedAsset>> Compile)> baked = [];

    public List<SourceError> Errors { get; } = [];

    /// <summary>What has been compiled so far. Kinds that are baked or gathered see everything else here.</summary>
    public List<PackedAsset> Assets { get; } = [];

    /// <summary>Packaged files that compilers made, by their path below "files".</summary>
    public List<(string Path, byte[] Bytes)> Files { get; } = [];

    public ShaderLibrary StandardShaders { get; } = new("");
    public ObjectCompiler Objects => field ??= new(this);
    public IEnumerable<string> Paths => sources.Files.Keys;

    public List<PackedAsset> Compile()
    {
        foreach (string path in Paths.Where(IsAssetSource))
            Try(path, () => Compile(path));
        while (baked.TryDequeue(out var late))
            Try(late.Path, late.Compile);
        foreach (AssetKind kind in AssetKinds.All)
            if (kind.Gather is { } gather)
                Try("*" + kind.Endings.FirstOrDefault(), () => gather(this));
        CheckUses();
        return Assets;
    }

    public bool Exists(string path) => sources.Files.ContainsKey(path);

    public byte[] ReadBytes(string path) => File.ReadAllBytes(sources.Files[path]);

    public string ReadText(string path) => File.ReadAllText(sources.Files[path]);

    public ContentValue ReadJson(string path) => JsonSource.Parse(ReadBytes(path));

    /// <summary>Reads the settings of a source, which stand in a file of its name plus ".json".</summary>
    public ContentRecord ReadSettings(string path) =>
        Exists(path + ".json") ? ObjectSource.Record(ReadJson(path + ".json"), "The settings of a file") : [];

    /// <summary>Reads a value that refers to no asset.</summary>
    public static T Read<T>(ContentValue value) => (T)ValueReader.Read(value, typeof(T), new FieldChecker())!;

    public static T[] ReadShapes<T>(ContentValue shapes) =>
        Array.ConvertAll(
            ObjectSource.List(shapes, "\"Shapes\""),
            shape => Read<T>(shape) ?? throw new ContentException("A shape is a record.", shape.Line)
        );

    /// <summary>
    /// Checks the fields against the class and packs them, followed by the bytes for the class's loader.
    /// </summary>
    public static PackedAsset Pack(SourceFile source, Type type, ContentRecord fields, byte[] bytes)
    {
        FieldChecker checker = new();
        checker.Check(type, fields);
        return new(source.Name, type, source.Path, PackedAsset.Payload(fields, to => to.Write(bytes)), checker.Uses);
    }

    /// <summary>The compiler for files that their loader reads as they are.</summary>
    public static IEnumerable<PackedAsset> Verbatim<T>(AssetCompiler compiler, SourceFile source) =>
        [Pack(source, typeof(T), compiler.ReadSettings(source.Path), compiler.ReadBytes(source.Path))];

    private bool IsAssetSource(string path) =>
        !path.StartsWith("scripts/", StringComparison.Ordinal)
        && !path.StartsWith("files/", StringComparison.Ordinal)
        && path != PackSettings.FileName
        && !IsSettings(path);

    private bool IsSettings(string path) => path.EndsWith(".json", StringComparison.Ordinal) && Exists(path[..^5]);

    private void Try(string path, Func<IEnumerable<PackedAsset>> compile)
    {
        try
        {
            Assets.AddRange(compile().ToList());
        }
        catch (ContentException error)
        {
            Errors.Add(new SourceError(path, error.Line, error.Message));
        }
        catch (FileError error)
        {
            Errors.Add(error.Error);
        }
    }

    private IEnumerable<PackedAsset> Compile(string path)
    {
        if (path.EndsWith(DataEnding, StringComparison.Ordinal))
            return CompileData(new(path, path[..^DataEnding.Length]));
        if (AssetKinds.OfFile(path) is not var (kind, ending))
            return Verbatim<TextAsset>(this, new(path, path[..^Path.GetExtension(path).Length]));
        return NowOrBaked(kind, path, () => kind.FromFile!(this, new(path, path[..^ending.Length])));
    }

    private IEnumerable<PackedAsset> CompileData(SourceFile source)
    {
        ContentRecord fields = ObjectSource.Record(ReadJson(source.Path), "An asset");
        ContentValue written = fields.Find("class") ?? throw new ContentException("An asset names its \"class\".", 1);
        fields.RemoveAll(field => field.Name == "class");
        Type? type = ContentTypes.Find(ObjectSource.Text(written));
        if (type is null || type.IsAbstract || type.IsAssignableTo(typeof(Component)) || type == typeof(SceneObject))
            throw new ContentException($"There is no asset class \"{written.Data}\".", written.Line);
        return AssetKinds.OfData(type) is { } kind
            ? NowOrBaked(kind, source.Path, () => kind.FromData!(this, source, fields))
            : [Pack(source, type, fields, [])];
    }

    private IEnumerable<PackedAsset> NowOrBaked(AssetKind kind, string path, Func<IEnumerable<PackedAsset>> compile)
    {
        if (!kind.IsBaked)
            return compile();
        baked.Enqueue((path, compile));
        return [];
    }

    private void CheckUses()
    {
        var byPath = Assets.ToLookup(asset => asset.Path);
        foreach (PackedAsset asset in Assets)
        foreach (AssetUse use in asset.Uses.Where(use => use.Line > 0)) // The others are checked where they are written.
            if (
                !byPath[use.Path].Any(use.Fits)
                && !(use.Type == typeof(Shader) && StandardShaders.Find(use.Path) != null)
            )
                Errors.Add(new SourceError(asset.Source, use.Line, $"There is no {use.Type.Name} \"{use.Path}\"."));
    }
}

/// <summary>An error in another file than the one being compiled.</summary>
internal sealed class FileError(SourceError error) : Exception(error.Message)
{
    public SourceError Error => error;
}
