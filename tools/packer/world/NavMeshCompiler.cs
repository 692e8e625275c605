/*
 * Bakes one navigation mesh from a scene and its optional chunks. Compile takes its own options
 * out of the fields, reads the remainder as bake settings and passes both the scenes found and the
 * geometry reader to Bake. The resulting bytes are packed as NavMeshData, or as a TextAsset when
 * "AsText" is true.
 */
using Stage;
using Stage.Content;
using Stage.Navigation;

namespace Packer;

/// <summary>Bakes a navigation mesh from a compiled scene and its chunks.</summary>
internal static class NavMeshCompiler
{
    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        ContentValue written =
            fields.Find("Scene") ?? throw new ContentException("A navigation mesh names its \"Scene\".", 1);
        string sceneName = ObjectSource.Text(written);
        ContentValue[] chunks = fields.Find("Chunks") is { } list ? ObjectSource.List(list, "\"Chunks\"") : [];
        // The main scene comes first, then the chunks as written. One that cannot be found stops
        // the compilation at its own line.
        PackedAsset[] scenes = [.. chunks.Prepend(written).Select(name => FindScene(compiler, name))];
        int layers = fields.Find("Layers") is { } names ? ReadLayers(names) : Physics.AllLayers;
        bool asText = fields.Find("AsText") is { } flag && AssetCompiler.Read<bool>(flag);
        // These four are not bake settings, so they are removed after being read and before the
        // remaining fields become NavBakeSettings.
        fields.RemoveAll(field => field.Name is "Scene" or "Chunks" or "Layers" or "AsText");
        NavBakeSettings settings = AssetCompiler.Read<NavBakeSettings>(new(fields, 1));

        byte[] bytes = Bake(new SceneGeometry(compiler, layers), scenes, settings);
        // The text form swaps the last part of the name: "maps/town" with the bare name "town" and
        // the scene "Harbour" becomes "maps/navmesh_Harbour".
        return asText
            ?
            [
                AssetCompiler.Pack(
                    source with
                    {
                        Name = $"{source.Name[..^source.BareName.Length]}navmesh_{sceneName}",
                    },
                    typeof(TextAsset),
                    [],
                    bytes
                ),
            ]
            : [AssetCompiler.Pack(source, typeof(NavMeshData), [], bytes)];
    }

    private static PackedAsset FindScene(AssetCompiler compiler, ContentValue name) =>
        compiler.FindAsset(ObjectSource.Text(name), null)
        ?? throw new ContentException($"There is no scene \"{name.Data}\".", name.Line);

    /// <summary>
    /// Array.Find gives the first unknown name, or null when all are known, and one unknown name
    /// refuses the whole list.
    /// </summary>
    private static int ReadLayers(ContentValue written)
    {
        string[] names = Array.ConvertAll(ObjectSource.List(written, "\"Layers\""), ObjectSource.Text);
        return Array.Find(names, name => Layers.NameToLayer(name) < 0) is { } unknown
            ? throw new ContentException($"There is no layer \"{unknown}\".", written.Line)
            : Layers.GetMask(names);
    }

    private static byte[] Bake(SceneGeometry geometry, PackedAsset[] scenes, NavBakeSettings settings)
    {
        try
        {
            NavMeshData mesh = geometry.Read(scenes).Bake(settings);
            return mesh.Graph.TriangleCount > 0
                ? mesh.ToBytes()
                : throw new ContentException("Nothing in the scene is walkable with these settings.", 1);
        }
        catch (ArgumentException error)
        {
            throw new ContentException(error.Message, 1);
        }
    }
}
