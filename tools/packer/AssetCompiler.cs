using SkiaSharp;
using Stage;
using Stage.Assets;
using Stage.Content;
using Stage.Graphics;

namespace Packer;

/// <summary>Makes packed assets of source files: scenes, templates and data assets from JSON, pictures with their sprites, shaders, fonts;
/// any other file becomes a text asset.</summary>
internal sealed class AssetCompiler(Sources sources)
{
    public const string ShaderFolder = "shaders/";
    private const string Scene = ".scene.json", Template = ".template.json", Data = ".asset.json", Picture = ".picture.json";
    private readonly Dictionary<string, (ObjectContent Root, List<AssetUse> Uses)> templates = [];
    private readonly HashSet<string> open = [];
    private readonly ShaderLibrary standard = new("");

    public List<SourceError> Errors { get; } = [];

    public List<PackedAsset> Compile()
    {
        List<PackedAsset> assets = [];
        foreach (var (path, _) in sources.Files)
        {
            if (path.StartsWith("scripts/", StringComparison.Ordinal) || path.StartsWith("files/", StringComparison.Ordinal) || path == PackSettings.FileName || IsSettings(path)) continue;
            try { assets.AddRange(Compile(path)); }
            catch (ContentException error) { Errors.Add(new SourceError(path, error.Line, error.Message)); }
            catch (FileError error) { Errors.Add(error.Error); }
        }
        CheckUses(assets);
        return assets;
    }

    private bool IsSettings(string path) => path.EndsWith(".json", StringComparison.Ordinal) && sources.Files.ContainsKey(path[..^5]);

    private IEnumerable<PackedAsset> Compile(string path)
    {
        if (Strip(path, Scene) is { } scene) return [CompileScene(path, scene[(scene.LastIndexOf('/') + 1)..])];
        if (Strip(path, Template) is { } template) return [CompileTemplate(path, template)];
        if (Strip(path, Data) is { } data) return [CompileData(path, data)];
        if (Strip(path, Picture) is { } picture) return CompilePainted(path, picture, ObjectSource.Record(Json(path), "A picture"));
        string name = path[..^Path.GetExtension(path).Length];
        return Path.GetExtension(path).ToLowerInvariant() switch
        {
            ".png" or ".jpg" or ".jpeg" => CompilePicture(path, name, File.ReadAllBytes(sources.Files[path]), Settings(path), path + ".json"),
            ".glsl" => CompileShader(path),
            ".ttf" or ".otf" or ".ttc" => [CompileFile(path, name, typeof(Font))],
            _ => [CompileFile(path, name, typeof(TextAsset))],
        };
    }

    private static string? Strip(string path, string ending) => path.EndsWith(ending, StringComparison.Ordinal) ? path[..^ending.Length] : null;

    private ContentValue Json(string path) => JsonSource.Parse(File.ReadAllBytes(sources.Files[path]));

    private PackedAsset CompileScene(string path, string name)
    {
        ObjectSource source = new(OpenTemplate);
        ContentRecord scene = ObjectSource.Record(Json(path), "A scene");
        ObjectSource.AllowOnly(scene, "A scene", "objects");
        ContentValue objects = scene.Find("objects") ?? throw new ContentException("A scene has a list of \"objects\".", 1);
        List<ObjectContent> roots = source.Compile(ObjectSource.List(objects, "\"objects\""), "New Object");
        return new(name, null, path, PackedAsset.Payload([], to => ObjectContent.Write(to, roots)), source.Uses);
    }

    private PackedAsset CompileTemplate(string path, string name)
    {
        var (root, uses) = ReadTemplate(name, path);
        return new(name, typeof(SceneObject), path, PackedAsset.Payload([], to => ObjectContent.Write(to, [root])), uses);
    }

    private (ObjectContent Root, List<AssetUse> Uses) ReadTemplate(string name, string path)
    {
        if (templates.TryGetValue(name, out var known)) return known;
        if (!open.Add(name)) throw new ContentException($"The template \"{name}\" contains itself.", 1);
        try
        {
            ObjectSource source = new(OpenTemplate);
            return templates[name] = (source.Compile([Json(path)], name[(name.LastIndexOf('/') + 1)..])[0], source.Uses);
        }
        catch (ContentException error) { throw new FileError(new SourceError(path, error.Line, error.Message)); }
        finally { open.Remove(name); }
    }

    private (ObjectContent, List<AssetUse>) OpenTemplate(string name, int line)
    {
        if (!sources.Files.ContainsKey(name + Template)) throw new ContentException($"There is no template \"{name}\".", line);
        var (root, uses) = ReadTemplate(name, name + Template);
        return (ObjectSource.Copy(root), [.. uses.Select(use => use with { Line = 0 })]);
    }

    private PackedAsset CompileData(string path, string name)
    {
        ContentRecord fields = ObjectSource.Record(Json(path), "An asset");
        ContentValue written = fields.Find("class") ?? throw new ContentException("An asset names its \"class\".", 1);
        fields.RemoveAll(field => field.Name == "class");
        byte[] file = [];
        Type type = ContentTypes.Find(ObjectSource.Text(written)) is { IsAbstract: false } found && !found.IsAssignableTo(typeof(Component)) && found != typeof(SceneObject)
            ? found : throw new ContentException($"There is no asset class \"{written.Data}\".", written.Line);
        if (type == typeof(Mesh) && fields.Find("Shapes") is { } shapes)
        {
            file = MeshFile.Write(MeshShapes.Build(ReadShapes<MeshShape>(shapes)));
            fields.RemoveAll(field => field.Name == "Shapes");
        }
        return CompileFields(path, name, type, fields, file);
    }

    private static PackedAsset CompileFields(string path, string name, Type type, ContentRecord fields, byte[] file)
    {
        FieldChecker checker = new();
        ContentRecord plain = fields;
        if (type == typeof(SceneMaterial))
        {
            if (fields.Find(MaterialContent.ShaderField) is null) throw new ContentException("A material needs a \"Shader\".", 1);
            plain = [.. fields.Where(field => !field.Name.StartsWith('_'))];
            foreach (var (_, value) in fields.Except(plain)) MaterialContent.ReadValue(value, checker);
        }
        if (type == typeof(Stage.Graphics.VolumeProfile))
        {
            ProfileContent.Make(fields, checker);
            plain = [];
        }
        checker.Check(type, plain);
        return new(name, type, path, PackedAsset.Payload(fields, to => to.Write(file)), checker.Uses);
    }

    private PackedAsset CompileFile(string path, string name, Type type) => CompileFields(path, name, type, Settings(path), File.ReadAllBytes(sources.Files[path]));

    /// <summary>A shader is found by the name in its text; a file without one is there to be included.</summary>
    private IEnumerable<PackedAsset> CompileShader(string path)
    {
        if (!path.StartsWith(ShaderFolder, StringComparison.Ordinal)) throw new ContentException($"Shaders lie in \"{ShaderFolder}\".");
        string code = File.ReadAllText(sources.Files[path]);
        if (!code.Contains("#pragma shader")) return [];
        try
        {
            ShaderText text = new(code, path);
            return [new(text.Name, typeof(Shader), path, PackedAsset.Payload([], to => ShaderFile.Write(to, code, Included(text))), [])];
        }
        catch (FormatException error) { throw new ContentException(error.Message); }
    }

    /// <summary>The sources that a shader includes, however deep. What the program carries itself is left to it.</summary>
    private Dictionary<string, string> Included(ShaderText shader)
    {
        Dictionary<string, string> found = [];
        string? include(string name) =>
            sources.Files.TryGetValue(ShaderFolder + name, out string? file) ? found[name] = File.ReadAllText(file) : standard.Include(name);
        shader.ForStage(vertex: true, pass: 0, defines: [], include, files: []);
        return found;
    }

    /// <summary>What a file named like the source plus ".json" says about it.</summary>
    private ContentRecord Settings(string path) =>
        sources.Files.ContainsKey(path + ".json") ? ObjectSource.Record(Json(path + ".json"), "The settings of a file") : [];

    /// <summary>What stands beside the size and the shapes are the picture's settings.</summary>
    private static List<PackedAsset> CompilePainted(string path, string name, ContentRecord fields)
    {
        if (fields.Find("Size") is not { } size || fields.Find("Shapes") is not { } shapes) throw new ContentException("A picture has a \"Size\" and \"Shapes\".", 1);
        fields.RemoveAll(field => field.Name is "Size" or "Shapes");
        return CompilePicture(path, name, PictureShapes.Paint(Read<Vector2>(size), ReadShapes<PictureShape>(shapes), shapes.Line), fields, path);
    }

    private static T Read<T>(ContentValue value) => (T)ValueReader.Read(value, typeof(T), new FieldChecker())!;

    private static T[] ReadShapes<T>(ContentValue shapes) =>
        Array.ConvertAll(ObjectSource.List(shapes, "\"Shapes\""), shape => Read<T>(shape) ?? throw new ContentException("A shape is a record.", shape.Line));

    /// <summary>A picture gives a texture and a sprite of the same path. Its settings are the texture's fields; "Sprite" holds those of the
    /// sprite, "Sprites" names several, each found below the picture's path.</summary>
    /// <param name="from">The file that the settings stand in.</param>
    private static List<PackedAsset> CompilePicture(string path, string name, byte[] file, ContentRecord settings, string from)
    {
        ContentRecord whole = settings.Find("Sprite") is { } one ? ObjectSource.Record(one, "\"Sprite\"") : [];
        ContentRecord several = settings.Find("Sprites") is { } list ? ObjectSource.Record(list, "\"Sprites\"") : [];
        settings.RemoveAll(field => field.Name is "Sprite" or "Sprites");
        using SKCodec codec = SKCodec.Create(new MemoryStream(file)) ?? throw new ContentException("This is no picture.");
        if (whole.Find("Rect") is null) whole.Add(("Rect", new(new ContentValue[] { new(0L), new(0L), new((long)codec.Info.Width), new((long)codec.Info.Height) })));
        try
        {
            return [
                CompileFields(path, name, typeof(Texture2D), settings, file),
                CompileSprite(path, name, name, whole),
                .. several.Select(sprite => CompileSprite(path, name, $"{name}/{sprite.Name}", ObjectSource.Record(sprite.Value, "A sprite"))),
            ];
        }
        catch (ContentException error) { throw new FileError(new SourceError(from, error.Line, error.Message)); }
    }

    private static PackedAsset CompileSprite(string path, string texture, string name, ContentRecord fields) =>
        CompileFields(path, name, typeof(Sprite), [("Texture", new ContentValue(texture)), .. fields], []);

    private void CheckUses(List<PackedAsset> assets)
    {
        var byPath = assets.ToLookup(asset => asset.Path);
        foreach (PackedAsset asset in assets)
            foreach (AssetUse use in asset.Uses.Where(use => use.Line > 0)) // others are checked where they are written
                if (!byPath[use.Path].Any(use.Fits) && !(use.Type == typeof(Shader) && standard.Find(use.Path) != null))
                    Errors.Add(new SourceError(asset.Source, use.Line, $"There is no {use.Type.Name} \"{use.Path}\"."));
    }

    /// <summary>An error of another file than the one being read.</summary>
    private sealed class FileError(SourceError error) : Exception(error.Message)
    {
        public SourceError Error => error;
    }
}
