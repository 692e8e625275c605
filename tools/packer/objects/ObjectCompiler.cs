/*
 * Compiles scene and template files into packed assets and supplies templates to the objects that
 * begin from them. Template calls ReadTemplate directly, while Scene reaches it through
 * OpenTemplate when an object names a template. ReadTemplate caches each compiled tree with its
 * asset uses and inputs, and keeps the set of templates in progress to detect cycles. OpenTemplate
 * hands out copies, because its callers go on to change the objects they receive.
 */
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>Compiles scenes and templates. A template that others begin from is read only once.</summary>
internal sealed class ObjectCompiler(AssetCompiler compiler)
{
    public const string TemplateEnding = ".template.json";

    /// <summary>The template with the UI camera, which every game on the client has.</summary>
    private const string UiRoot = "UI" + TemplateEnding;

    /// <summary>
    /// Keyed by file name with its ending. The inputs are kept because a later asset that takes the
    /// cached tree depends on the same files without reading them.
    /// </summary>
    private readonly Dictionary<
        string,
        (ObjectContent Root, List<AssetUse> Uses, HashSet<CompilerInput> Inputs)
    > templates = [];
    /// <summary>
    /// Templates whose compilation is under way further up the call stack. Meeting one again means
    /// a cycle.
    /// </summary>
    private readonly HashSet<string> open = [];

    public static IEnumerable<PackedAsset> Scene(AssetCompiler compiler, SourceFile file)
    {
        ObjectSource source = new(compiler.Objects.OpenTemplate);
        ContentRecord scene = ObjectSource.Record(compiler.ReadJson(file.Path), "A scene");
        ObjectSource.AllowOnly(scene, "A scene", "objects");
        ContentValue objects =
            scene.Find("objects") ?? throw new ContentException("A scene has a list of \"objects\".", 1);
        List<ObjectContent> roots = source.Compile(ObjectSource.List(objects, "\"objects\""), "New Object");
        // Runs on the finished trees, as a camera or its CameraData may come from a template or
        // from "changes". It applies where the UI template exists.
        if (compiler.Exists(UiRoot))
            CheckCameras(source, roots, 0);
        return
        [
            new(
                file.BareName,
                null,
                file.Path,
                PackedAsset.Payload([], to => ObjectContent.Write(to, roots)),
                source.Uses
            ),
        ];
    }

    public static IEnumerable<PackedAsset> Template(AssetCompiler compiler, SourceFile file)
    {
        var (root, uses) = compiler.Objects.ReadTemplate(file);
        return
        [
            new(
                file.Name,
                typeof(SceneObject),
                file.Path,
                PackedAsset.Payload([], to => ObjectContent.Write(to, [root])),
                uses
            ),
        ];
    }

    /// <summary>
    /// The UI camera clears the screen unless it is paired with a scene camera, which takes a CameraData.
    /// </summary>
    private static void CheckCameras(ObjectSource source, List<ObjectContent> objects, int lineAbove)
    {
        foreach (ObjectContent o in objects)
        {
            int line = Math.Max(lineAbove, source.LineOf(o));
            bool drawsToScreen = o.Components.Exists(c =>
                c.Type == typeof(Camera).FullName && c.Fields.Find(nameof(Camera.TargetTexture)) is null
            );
            if (drawsToScreen && !o.Components.Exists(c => c.Type == typeof(CameraData).FullName))
                throw new ContentException(
                    $"The camera of \"{o.Name}\" needs \"CameraData\": {{}} beside it. Without that the screen stays black.",
                    line
                );
            CheckCameras(source, o.Children, line);
        }
    }

    /// <summary>
    /// Returns the cached tree itself, so a caller that means to alter it must copy it first.
    /// </summary>
    private (ObjectContent Root, List<AssetUse> Uses) ReadTemplate(SourceFile file)
    {
        if (templates.TryGetValue(file.Name, out var known))
        {
            compiler.DependOn(known.Inputs);
            return (known.Root, known.Uses);
        }
        if (!open.Add(file.Name))
            throw new ContentException($"The template \"{file.Name}\" contains itself.", 1);
        try
        {
            ObjectSource source = new(OpenTemplate);
            var (root, inputs) = compiler.Track(() => source.Compile([compiler.ReadJson(file.Path)], file.BareName)[0]);
            // Reached on success alone. A failed template is not cached, and the finally block
            // takes it out of the open set, so another attempt is not mistaken for a cycle.
            templates[file.Name] = (root, source.Uses, inputs);
            return (root, source.Uses);
        }
        catch (ContentException error)
        {
            // The line number belongs to this template's file, so the path is attached here,
            // before the error reaches the file that nests it.
            throw new FileError(new SourceError(file.Path, error.Line, error.Message));
        }
        finally
        {
            open.Remove(file.Name);
        }
    }

    /// <summary>
    /// Returns a copy of the objects of a template, model, meadow, lake or scatter, and their assets.
    /// </summary>
    public (ObjectContent Root, List<AssetUse> Uses) OpenTemplate(string name, int line)
    {
        // A template file takes precedence over a model, and a model over nature content, of the
        // same name.
        if (!compiler.Exists(name + TemplateEnding))
            return ModelCompiler.OpenTemplate(compiler, name)
                ?? NatureCompiler.OpenTemplate(compiler, name)
                ?? throw new ContentException($"There is no template \"{name}\".", line);
        var (root, uses) = ReadTemplate(new(name + TemplateEnding, name));
        // The lines of these uses refer to the template's file and would mislead in the opening
        // file, hence 0.
        return (ObjectSource.Copy(root), [.. uses.Select(use => use with { Line = 0 })]);
    }
}
