using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>
/// Compiles meadows and lakes. Each gives a template whose origin is its terrain's corner, with its meshes and its
/// material under names like "Heath_Material".
/// </summary>
internal sealed class NatureCompiler
{
    private const string MeadowEnding = ".meadow.json";
    private const string LakeEnding = ".lake.json";
    public static readonly string[] Endings = [MeadowEnding, LakeEnding];

    private readonly SourceFile source;
    private readonly ObjectContent root;
    private readonly List<PackedAsset> assets = [];
    private readonly List<AssetUse> uses = [];
    private readonly AssetReference material;

    private NatureCompiler(AssetCompiler compiler, SourceFile source)
    {
        this.source = source;
        root = new() { Name = source.BareName };
        ContentRecord fields = ObjectSource.Record(compiler.ReadJson(source.Path), "A meadow or lake");
        string terrainName = ObjectSource.Text(
            fields.Find("Terrain") ?? throw new ContentException("A meadow or lake names its \"Terrain\".", 1)
        );
        TerrainData terrain = TerrainCompiler.Open(compiler, terrainName);
        ContentRecord looks = [.. fields.Where(field => field.Name.StartsWith('_'))];
        ContentRecord shape = [.. fields.Except(looks).Where(field => field.Name != "Terrain")];

        bool isMeadow = source.Path.EndsWith(MeadowEnding, StringComparison.OrdinalIgnoreCase);
        looks.Add((MaterialContent.ShaderField, new(isMeadow ? "Stage/Grass" : "Stage/Water")));
        material = Use(MaterialCompiler.Material(compiler, Part("Material"), looks).Single());
        if (isMeadow)
            AddMeadow(AssetCompiler.Read<MeadowShape>(new(shape, 1)), terrain);
        else
            AddLake(AssetCompiler.Read<LakeShape>(new(shape, 1)), terrain);
    }

    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source)
    {
        NatureCompiler made = new(compiler, source);
        byte[] bytes = PackedAsset.Payload([], to => ObjectContent.Write(to, [made.root]));
        return [new(source.Name, typeof(SceneObject), source.Path, bytes, made.uses), .. made.assets];
    }

    /// <summary>Returns the objects of the meadow or lake of that name, or null if there is none.</summary>
    public static (ObjectContent Root, List<AssetUse> Uses)? OpenTemplate(AssetCompiler compiler, string name)
    {
        if (Array.Find(Endings, ending => compiler.Exists(name + ending)) is not { } found)
            return null;
        try
        {
            NatureCompiler made = new(compiler, new(name + found, name));
            return (made.root, made.uses);
        }
        catch (ContentException error)
        {
            throw new FileError(new SourceError(name + found, error.Line, error.Message));
        }
    }

    private void AddMeadow(MeadowShape meadow, TerrainData terrain)
    {
        foreach (GrassPatch patch in meadow.Grow(terrain))
        {
            ObjectContent child = new() { Name = $"Patch{root.Children.Count}" };
            root.Children.Add(child);
            AddRenderer(child, patch.Build(), patch.Reach, sway: meadow.Height * 1.5f);
        }
    }

    private void AddLake(LakeShape lake, TerrainData terrain)
    {
        root.Layer = Layers.NameToLayer("Water");
        AddRenderer(root, lake.Flood(terrain));
        root.Components.Add(("WaterComponent", []));
    }

    /// <param name="sway">How far the shader may move a vertex.</param>
    private void AddRenderer(ObjectContent target, Mesh mesh, float cullDistance = 0f, float sway = 0f)
    {
        ContentRecord bounds = Written.Record(
            (nameof(Bounds.Center), mesh.Bounds.Center),
            (nameof(Bounds.Extents), mesh.Bounds.Extents + new Vector3(sway, 0f, sway))
        );
        ContentRecord fields = Written.Record((nameof(Mesh.Bounds), bounds));
        AssetReference packed = Use(
            AssetCompiler.Pack(Part($"Mesh{root.Children.Count}"), typeof(Mesh), fields, MeshFile.Write(mesh))
        );
        ContentRecord renderer = Written.Record(
            (nameof(Renderer.SharedMaterials), new[] { material }),
            (nameof(Renderer.CastsShadows), false),
            (nameof(Renderer.CullDistance), cullDistance)
        );
        target.Components.Add((typeof(MeshFilter).FullName!, Written.Record((nameof(MeshFilter.SharedMesh), packed))));
        target.Components.Add((typeof(MeshRenderer).FullName!, renderer));
    }

    private SourceFile Part(string name) => source with { Name = $"{source.Name}_{name}" };

    private AssetReference Use(PackedAsset asset)
    {
        assets.Add(asset);
        uses.Add(new(asset.Path, asset.Type!, 0));
        return new(asset.Path);
    }
}
