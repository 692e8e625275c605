using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>Compiles a mesh that is put together from shapes.</summary>
internal static class MeshCompiler
{
    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        byte[] bytes = fields.Find("Shapes") is { } shapes
            ? MeshFile.Write(MeshShapes.Build(AssetCompiler.ReadShapes<MeshShape>(shapes)))
            : [];
        fields.RemoveAll(field => field.Name == "Shapes");
        return [AssetCompiler.Pack(source, typeof(Mesh), fields, bytes)];
    }
}
