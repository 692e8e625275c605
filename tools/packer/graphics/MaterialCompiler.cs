using Stage;
using Stage.Content;
using Stage.Graphics;

namespace Packer;

/// <summary>Compiles materials and volume profiles, whose fields are not all members of their class.</summary>
internal static class MaterialCompiler
{
    /// <summary>Fields that begin with an underscore are the shader's properties.</summary>
    public static IEnumerable<PackedAsset> Material(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        if (fields.Find(MaterialContent.ShaderField) is null)
            throw new ContentException("A material needs a \"Shader\".", 1);
        FieldChecker checker = new();
        ContentRecord members = [.. fields.Where(field => !field.Name.StartsWith('_'))];
        foreach (var (_, value) in fields.Except(members))
            MaterialContent.ReadValue(value, checker);
        checker.Check(typeof(SceneMaterial), members);
        return
        [
            new(source.Name, typeof(SceneMaterial), source.Path, PackedAsset.Payload(fields, _ => { }), checker.Uses),
        ];
    }

    public static IEnumerable<PackedAsset> Profile(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        FieldChecker checker = new();
        ProfileContent.Make(fields, checker);
        return
        [
            new(source.Name, typeof(VolumeProfile), source.Path, PackedAsset.Payload(fields, _ => { }), checker.Uses),
        ];
    }
}
