/*
 * Imports a model in the constructor, which runs in a fixed order: the node tree, then the clips,
 * then the renderers with their meshes and materials. The later steps look nodes up in the
 * dictionary that the first one fills. Along the way, packed assets collect in one list and the
 * template's references to them in another. Compile returns the template together with the assets,
 * while OpenTemplate returns only the object tree and its references, for another template to
 * extend. Both go through Import, which reads the settings first.
 */
using Stage;
using Stage.Assets;
using Stage.Content;
using Gltf = SharpGLTF.Schema2;

namespace Packer;

/// <summary>
/// Imports a glTF model. "Fox.glb" gives the template "Fox", and its clips, meshes, materials and textures under names
/// like "Fox_Walk". "Fox.glb.json" may set "Scale" and "Loop".
/// </summary>
internal sealed class ModelCompiler
{
    public static readonly string[] Endings = [".glb", ".gltf"];

    private readonly SourceFile source;
    private readonly ModelSpace space;
    /// <summary>
    /// Clips, meshes, materials and textures share this one pool, so a clip and a mesh that are
    /// both called "Walk" in the model still get different paths.
    /// </summary>
    private readonly UniqueNames assetNames = new();
    private readonly List<PackedAsset> assets = [];
    private readonly List<AssetUse> uses = [];
    private readonly Dictionary<Gltf.Node, ObjectContent> nodes = [];
    /// <summary>
    /// The skin is part of the key because the converted mesh depends on it and stores the names of
    /// its joints. Nodes that share both mesh and skin share one asset.
    /// </summary>
    private readonly Dictionary<(Gltf.Mesh, Gltf.Skin?), string> meshes = [];
    private readonly ObjectContent root;

    private ModelCompiler(AssetCompiler compiler, SourceFile source, Settings settings)
    {
        this.source = source;
        space = new(settings.Scale);
        Gltf.ModelRoot model = ModelFile.Read(compiler, source.Path);
        root = new() { Name = source.BareName };
        Gltf.Scene? scene = model.DefaultScene ?? model.LogicalScenes.FirstOrDefault();
        // A file without scenes is imported from its parentless nodes. Nodes outside the chosen
        // scene get no entry in the dictionary, so clips skip their channels.
        AddNodes(root, scene?.VisualChildren ?? model.LogicalNodes.Where(node => node.VisualParent is null), new(), 0);
        List<string> clips = [];
        foreach (Gltf.Animation animation in model.LogicalAnimations)
        {
            AnimationClip clip = ModelClips.Convert(animation, space, node => nodes.GetValueOrDefault(node)?.Name);
            SourceFile file = NewAsset(animation.Name, "Clip");
            // Cuts the model's name and the underscore off, so "Fox_Walk" gives "Walk". The "Loop"
            // setting is compared with this unique name, which can differ from the one in the
            // model.
            string name = file.Name[(source.Name.Length + 1)..];
            clips.Add(name);
            clip.Wrap = settings.Loops(name) ? AnimationWrap.Loop : AnimationWrap.Default;
            assets.Add(ClipCompiler.Pack(file, clip));
        }
        settings.CheckLoop(source, clips);
        ModelMaterials materials = new(compiler, NewAsset, assets);
        foreach (var (node, target) in nodes)
            if (node.Mesh is not null)
                AddRenderer(node, target, materials);
    }

    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source)
    {
        ModelCompiler model = Import(compiler, source);
        byte[] bytes = PackedAsset.Payload([], to => ObjectContent.Write(to, [model.root]));
        return [new(source.Name, typeof(SceneObject), source.Path, bytes, model.uses), .. model.assets];
    }

    /// <summary>Returns the objects of the model of that name, for a template that builds on it, or null.</summary>
    public static (ObjectContent Root, List<AssetUse> Uses)? OpenTemplate(AssetCompiler compiler, string name)
    {
        // If both endings exist, ".glb" wins, as it comes first.
        if (Array.Find(Endings, ending => compiler.Exists(name + ending)) is not { } found)
            return null;
        try
        {
            // Takes the bare name as the asset name, so that the references in the result have
            // paths starting with it. The packed assets of this import are dropped.
            ModelCompiler model = Import(compiler, new(name + found, name));
            return (model.root, model.uses);
        }
        catch (ContentException error)
        {
            // The caller is working on another source, so the error has to name the model's file
            // itself.
            throw new FileError(new SourceError(name + found, error.Line, error.Message));
        }
    }

    private static ModelCompiler Import(AssetCompiler compiler, SourceFile source)
    {
        Settings settings = ReadSettings(compiler, source.Path);
        try
        {
            return new(compiler, source, settings);
        }
        catch (Exception error) when (error is not (ContentException or FileError)) // The library reports damage in many ways.
        {
            throw new ContentException($"The model cannot be read: {error.Message}");
        }
    }

    /// <param name="All">Whether all clips loop, or null if <paramref name="Loop"/> names them.</param>
    private sealed record Settings(float Scale, bool? All, string[] Loop, int Line)
    {
        /// <summary>
        /// True or false in "Loop" decides for all clips. Otherwise a clip loops only if it is
        /// listed, so without the setting none does.
        /// </summary>
        public bool Loops(string clip) => All ?? Loop.Contains(clip);

        public void CheckLoop(SourceFile source, List<string> clips)
        {
            if (Loop.Except(clips).FirstOrDefault() is { } lost)
                throw new FileError(
                    new SourceError(
                        source.Path + ".json",
                        Line,
                        $"The model has no clip \"{lost}\". It has {string.Join(", ", clips.DefaultIfEmpty("none"))}."
                    )
                );
        }
    }

    private static Settings ReadSettings(AssetCompiler compiler, string path)
    {
        try
        {
            ContentRecord settings = compiler.ReadSettings(path);
            ObjectSource.AllowOnly(settings, "A model", "Scale", "Loop");
            float scale = settings.Read("Scale", 1f);
            // IsNormal refuses zero, NaN, infinity and subnormal numbers, and the second test
            // negative ones. The default of 1 passes, so a refused value means that the field
            // exists and has a line.
            if (!float.IsNormal(scale) || scale < 0f)
                throw new ContentException("\"Scale\" is a positive number.", settings.Find("Scale")!.Line);
            ContentValue? loop = settings.Find("Loop");
            return loop?.Data is bool all
                ? new(scale, all, [], 0)
                : new(scale, null, settings.Read<string[]?>("Loop", null) ?? [], loop?.Line ?? 0);
        }
        catch (ContentException error)
        {
            throw new FileError(new SourceError(path + ".json", error.Line, error.Message));
        }
    }

    /// <summary>
    /// Only the name changes. The path stays that of the model, which is the source of all these
    /// assets.
    /// </summary>
    private SourceFile NewAsset(string? name, string fallback) =>
        source with
        {
            Name = $"{source.Name}_{assetNames.Take(name, fallback)}",
        };

    /// <summary>
    /// One pool of names serves the whole tree, not one per parent, because animation tracks and a
    /// mesh's bone names refer to a node by its name alone.
    /// </summary>
    private void AddNodes(ObjectContent parent, IEnumerable<Gltf.Node> children, UniqueNames names, int depth)
    {
        foreach (Gltf.Node node in children)
        {
            var transform = node.LocalTransform.GetDecomposed();
            ObjectContent child = new()
            {
                Name = names.Take(node.Name, $"Node{node.LogicalIndex}"),
                Placement = Written.Record(
                    (nameof(SceneNode.LocalPosition), space.Point(transform.Translation)),
                    (nameof(SceneNode.LocalRotation), ModelSpace.Rotation(transform.Rotation)),
                    (nameof(SceneNode.LocalScale), ModelSpace.Factors(transform.Scale))
                ),
            };
            nodes.Add(node, child);
            parent.Children.Add(child);
            AddNodes(child, node.VisualChildren, names, ContentReading.Deeper(depth));
        }
    }

    private void AddRenderer(Gltf.Node node, ObjectContent target, ModelMaterials materials)
    {
        Gltf.MeshPrimitive[] primitives = ModelMeshes.Surfaces(node.Mesh);
        if (primitives.Length == 0)
            return;
        if (!meshes.TryGetValue((node.Mesh, node.Skin), out string? path))
        {
            SourceFile file = NewAsset(node.Mesh.Name, "Mesh");
            Mesh converted = ModelMeshes.Convert(node.Mesh, node.Skin, space);
            ContentRecord names = Written.Record((nameof(Mesh.BoneNames), Bones(node).Select(bone => bone.Name)));
            assets.Add(AssetCompiler.Pack(file, typeof(Mesh), names, MeshFile.Write(converted)));
            meshes[(node.Mesh, node.Skin)] = path = file.Name;
        }
        ContentRecord mesh = Written.Record((nameof(MeshFilter.SharedMesh), Use(path, typeof(Mesh))));
        var used = primitives.Select(primitive => Use(materials.PathOf(primitive.Material), typeof(SceneMaterial)));
        ContentRecord renderer = Written.Record((nameof(Renderer.SharedMaterials), used));
        // Without a skin or morph targets, a plain filter and renderer are enough. One morph
        // target on any primitive already needs the skinned renderer, which then has an empty bone
        // list if there is no skin.
        if (node.Skin is null && primitives.All(primitive => primitive.MorphTargetsCount == 0))
        {
            target.Components.Add((typeof(MeshFilter).FullName!, mesh));
            target.Components.Add((typeof(MeshRenderer).FullName!, renderer));
            return;
        }
        // Weights on the node replace those of the mesh, and an empty list counts as none. They
        // are scaled to percent like the keys of the clips, so that both mean the same.
        IReadOnlyList<float> weights = node.MorphWeights is { Count: > 0 } own ? own : node.Mesh.MorphWeights;
        ContentRecord skin = Written.Record(
            (
                nameof(SkinnedRenderer.Bones),
                Bones(node).Select(bone => new ObjectReference(bone, ObjectReference.Node))
            ),
            (nameof(SkinnedRenderer.BlendShapeWeights), weights.Select(weight => weight * 100f))
        );
        target.Components.Add((typeof(SkinnedRenderer).FullName!, [.. renderer, .. mesh, .. skin]));
    }

    /// <summary>
    /// Keeps the order of the skin's joints, for both the mesh's bone names and the renderer's
    /// bones, so that an index means the same bone in each. Each joint must be among the imported
    /// nodes.
    /// </summary>
    private IEnumerable<ObjectContent> Bones(Gltf.Node node) => node.Skin?.Joints.Select(joint => nodes[joint]) ?? [];

    /// <summary>
    /// References to assets in the template are made here, so that each is also listed among its
    /// uses. An asset used by two renderers is listed twice.
    /// </summary>
    private AssetReference Use(string path, Type type)
    {
        uses.Add(new(path, type, 0));
        return new(path);
    }
}
