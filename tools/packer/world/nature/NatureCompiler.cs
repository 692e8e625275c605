/*
 * Turns one authored JSON file into an object tree, together with the meshes and the material that
 * it needs. The constructor does all the work: it reads the fields, opens the named terrain, picks
 * a branch by the file's ending and fills the root, the assets and the uses. The materials must be
 * set before any renderer is added, because each renderer refers to them. Compile then serialises
 * the root and returns it ahead of the assets, while OpenTemplate hands out just the root and its
 * uses.
 */
using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>
/// Compiles meadows, lakes and scatters. Each gives a template in the coordinates of its terrain's strokes, with its
/// meshes and its material under names like "Heath_Material".
/// </summary>
internal sealed class NatureCompiler
{
    private const string MeadowEnding = ".meadow.json";
    private const string LakeEnding = ".lake.json";
    private const string ScatterEnding = ".scatter.json";
    /// <summary>
    /// With the centre a quarter of this above the foot, a trunk's capsule reaches from 1 below the
    /// ground to 3 above it.
    /// </summary>
    private const float TrunkHeight = 4f;
    /// <summary>
    /// The order matters where one name exists with several endings: OpenTemplate takes the first
    /// that it finds.
    /// </summary>
    public static readonly string[] Endings = [MeadowEnding, LakeEnding, ScatterEnding];

    private readonly SourceFile source;
    private readonly ObjectContent root;
    private readonly List<PackedAsset> assets = [];
    private readonly List<AssetUse> uses = [];
    /// <summary>
    /// Indexed by sub-mesh. A scatter names its materials, whereas a meadow or lake has a single
    /// one that is compiled from its own fields.
    /// </summary>
    private readonly AssetReference[] materials;

    private NatureCompiler(AssetCompiler compiler, SourceFile source)
    {
        this.source = source;
        root = new() { Name = source.BareName };
        ContentRecord fields = ObjectSource.Record(compiler.ReadJson(source.Path), "A meadow, lake or scatter");
        string terrainName = ObjectSource.Text(
            fields.Find("Terrain") ?? throw new ContentException("A meadow, lake or scatter names its \"Terrain\".", 1)
        );
        PlacedTerrain terrain = TerrainCompiler.Open(compiler, terrainName);
        // A scatter is placed in stroke coordinates from the start, so its root gets no placement,
        // unlike that of a meadow or lake.
        if (source.Path.EndsWith(ScatterEnding, StringComparison.OrdinalIgnoreCase))
        {
            fields.RemoveAll(field => field.Name == "Terrain");
            ScatterShape scatter = AssetCompiler.Read<ScatterShape>(new(fields, 1));
            // A null list becomes an empty one here, which Place then rejects with a message for
            // the author.
            materials = Array.ConvertAll(scatter.Materials ?? [], name => new AssetReference(name));
            uses.AddRange(materials.Select(material => new AssetUse(material.Path, typeof(SceneMaterial), 1)));
            AddScatter(scatter, scatter.Place(terrain, name => MeshCompiler.Open(compiler, name)));
            return;
        }
        // Fields that start with an underscore, and the shader, describe the material. The rest,
        // without the terrain, describe the shape, so "_Tint" would go to the material and
        // "Density" to the meadow.
        ContentRecord looks = [.. fields.Where(field => field.Name is ['_', ..] or MaterialContent.ShaderField)];
        ContentRecord shape = [.. fields.Except(looks).Where(field => field.Name != "Terrain")];

        bool isMeadow = source.Path.EndsWith(MeadowEnding, StringComparison.OrdinalIgnoreCase);
        if (looks.Find(MaterialContent.ShaderField) is null)
            looks.Add((MaterialContent.ShaderField, new(isMeadow ? "Stage/Grass" : "Stage/Water")));
        materials = [Use(MaterialCompiler.Material(compiler, Part("Material"), looks).Single())];
        // Meadow and lake meshes are built in coordinates that count from the terrain's corner, so
        // the root moves them to where the terrain lies.
        root.Placement = Written.Record((nameof(SceneNode.LocalPosition), terrain.Corner));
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

    /// <summary>Returns the objects of the meadow, lake or scatter of that name, or null if there is none.</summary>
    public static (ObjectContent Root, List<AssetUse> Uses)? OpenTemplate(AssetCompiler compiler, string name)
    {
        // Array.Find gives null when no file has any of the endings, which means that the name
        // belongs to something else.
        if (Array.Find(Endings, ending => compiler.Exists(name + ending)) is not { } found)
            return null;
        try
        {
            NatureCompiler made = new(compiler, new(name + found, name));
            return (made.root, made.uses);
        }
        catch (ContentException error)
        {
            // A ContentException knows its line but not its file. The path is added here, as the
            // caller knows the template just by name.
            throw new FileError(new SourceError(name + found, error.Line, error.Message));
        }
    }

    private void AddMeadow(MeadowShape meadow, PlacedTerrain terrain)
    {
        // An area holds x, z and a radius, so the corner's z goes into Y, and Z stays 0 to keep
        // the radius. With a corner at x -100 and z -50, the area (10, 20, 5) becomes (110, 70,
        // 5).
        Vector3 shift = new(terrain.Corner.X, terrain.Corner.Z, 0f);
        // Null stays null, so that Grow can report it.
        meadow.Areas = meadow.Areas?.Select(area => area - shift).ToArray()!;
        meadow.Above -= terrain.Corner.Y;
        foreach (GrassPatch patch in meadow.Grow(terrain.Data))
            AddRenderer(AddPatch(), patch.Build(), patch.Reach, sway: meadow.Height * 1.5f);
    }

    private void AddScatter(ScatterShape scatter, IEnumerable<ScatterPatch> patches)
    {
        int layer = Layers.NameToLayer(scatter.OnLayer);
        // A negative number means that no layer has this name. The check comes before the first
        // patch is added.
        if (layer < 0)
            throw new ContentException($"There is no layer \"{scatter.OnLayer}\".", 1);
        foreach (ScatterPatch patch in patches)
        {
            ObjectContent child = AddPatch();
            child.Layer = layer;
            AddRenderer(child, patch.Build(), scatter.Reach, castsShadows: scatter.CastsShadows);
            if (scatter.IsSolid)
                child.Components.Add((typeof(MeshCollider).FullName!, []));
            // Neither the root nor the patch has a placement of its own here, so a foot in the
            // mesh's coordinates also serves as the collider's.
            foreach (var (foot, radius) in patch.Trunks)
                child.Components.Add(
                    (
                        typeof(CapsuleCollider).FullName!,
                        Written.Record(
                            (nameof(CapsuleCollider.Center), foot + Vector3.Up * (TrunkHeight / 4f)),
                            (nameof(CapsuleCollider.Radius), radius),
                            (nameof(CapsuleCollider.Height), TrunkHeight)
                        )
                    )
                );
        }
    }

    private ObjectContent AddPatch()
    {
        // The count is read before the child is added, so names start at Patch0.
        root.Children.Add(new() { Name = $"Patch{root.Children.Count}" });
        return root.Children[^1];
    }

    private void AddLake(LakeShape lake, PlacedTerrain terrain)
    {
        // Flood works on the bare terrain data, so both the position and the level are made
        // relative to the corner first.
        lake.At = terrain.FromCorner(lake.At);
        lake.Level -= terrain.Corner.Y;
        root.Layer = Layers.NameToLayer("Water");
        // The lake is drawn by the root itself. It has no children, so its mesh is named with a 0.
        AddRenderer(root, lake.Flood(terrain.Data));
        root.Components.Add(("WaterComponent", []));
    }

    /// <param name="sway">How far the shader may move a vertex.</param>
    private void AddRenderer(
        ObjectContent target,
        Mesh mesh,
        float cullDistance = 0f,
        float sway = 0f,
        bool castsShadows = false
    )
    {
        // The shader moves vertices after culling has been decided, so the box is widened sideways
        // by the sway. A meadow of height 0.55 gets 0.825 more on each side.
        ContentRecord bounds = Written.Record(
            (nameof(Bounds.Center), mesh.Bounds.Center),
            (nameof(Bounds.Extents), mesh.Bounds.Extents + new Vector3(sway, 0f, sway))
        );
        ContentRecord fields = Written.Record((nameof(Mesh.Bounds), bounds));
        // The number of children keeps mesh names apart. A patch must therefore be added before
        // its renderer: Patch0 gets Mesh1.
        AssetReference packed = Use(
            AssetCompiler.Pack(Part($"Mesh{root.Children.Count}"), typeof(Mesh), fields, MeshFile.Write(mesh))
        );
        // A patch may have fewer sub-meshes than the scatter has materials, and gets just the
        // first ones. Place has already refused meshes that need more.
        ContentRecord renderer = Written.Record(
            (nameof(Renderer.SharedMaterials), materials.Take(mesh.SubMeshCount)),
            (nameof(Renderer.CastsShadows), castsShadows),
            (nameof(Renderer.CullDistance), cullDistance)
        );
        target.Components.Add((typeof(MeshFilter).FullName!, Written.Record((nameof(MeshFilter.SharedMesh), packed))));
        target.Components.Add((typeof(MeshRenderer).FullName!, renderer));
    }

    private SourceFile Part(string name) => source with { Name = $"{source.Name}_{name}" };

    /// <summary>
    /// Records the asset both as output and as something the template depends on. An asset that
    /// skipped this would be missing from the result of Compile.
    /// </summary>
    private AssetReference Use(PackedAsset asset)
    {
        assets.Add(asset);
        uses.Add(new(asset.Path, asset.Type!, 0));
        return new(asset.Path);
    }
}
