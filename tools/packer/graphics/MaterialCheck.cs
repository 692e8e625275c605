using System.Text.RegularExpressions;
using Stage;
using Stage.Content;
using Stage.Graphics;

namespace Packer;

/// <summary>Reports the values of materials that their shaders never read, which are usually misspelt.</summary>
internal static class MaterialCheck
{
    /// <summary>Runs after all shaders are compiled, and gives no assets.</summary>
    public static IEnumerable<PackedAsset> Run(AssetCompiler compiler)
    {
        var materials =
            from asset in compiler.Assets
            where asset.Type == typeof(SceneMaterial) && asset.Source.EndsWith(AssetCompiler.DataEnding)
            let fields = ObjectSource.Record(compiler.ReadJson(asset.Source), "A material")
            group (asset.Source, Fields: fields) by fields.Find(MaterialContent.ShaderField)!.Data as string;
        foreach (var users in materials)
            if (users.Key is { } name && Find(compiler, name) is { } shader)
                foreach (var (path, fields) in users)
                {
                    compiler.Errors.AddRange(Unread(compiler, shader, path, fields));
                    compiler.Errors.AddRange(WrongTypes(shader, path, fields));
                }
        return [];
    }

    /// <summary>A text that stands where a number or colour belongs was taken for the path of a texture.</summary>
    private static IEnumerable<SourceError> WrongTypes(ShaderText shader, string path, ContentRecord fields)
    {
        foreach (var (name, value) in fields)
        {
            if (!shader.Properties.TryGetValue(Shader.PropertyToId(name), out var declared) || value.Data is null)
                continue;
            bool isPath = value.Data is string text ? !text.StartsWith('#') : value.Data is AssetReference;
            if (isPath == declared.Texture is not null)
                continue;
            string needed = isPath
                ? "a number, a list of numbers or a colour like \"#ff8800\""
                : "the path of a texture";
            yield return new(path, value.Line, $"\"{name}\" of the shader \"{shader.Name}\" needs {needed}.");
        }
    }

    private static ShaderText? Find(AssetCompiler compiler, string name)
    {
        if (compiler.FindAsset(name, typeof(Shader)) is { } own)
            return new(compiler.ReadText(own.Source), own.Source);
        Shader? standard = compiler.StandardShaders.Find(name);
        return standard == null ? null : standard.Text;
    }

    /// <summary>A uniform counts even if it is not declared as a property: a material may override a global.</summary>
    private static IEnumerable<SourceError> Unread(
        AssetCompiler compiler,
        ShaderText shader,
        string path,
        ContentRecord fields
    ) =>
        from field in fields
        where field.Name.StartsWith('_') && !shader.Properties.ContainsKey(Shader.PropertyToId(field.Name))
        where !Regex.IsMatch(ShaderCompiler.Expand(compiler, shader), $@"\b{Regex.Escape(field.Name)}\b")
        let known = shader.Properties.Keys.Select(Shader.IdToProperty).Where(name => !name.EndsWith("_ST"))
        select new SourceError(
            path,
            field.Value.Line,
            $"The shader \"{shader.Name}\" has no \"{field.Name}\". It has {string.Join(", ", known.DefaultIfEmpty("no properties"))}."
        );
}
