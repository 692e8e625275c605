namespace Stage.Assets;

/// <summary>How an asset comes out of the bytes of its file, for the classes that are more than authored fields. It runs on any thread;
/// fields that content sets follow on the main one.</summary>
internal static class AssetForms
{
    private static readonly Dictionary<Type, Func<string, byte[], StageObject>> Forms = new()
    {
        [typeof(TextAsset)] = (_, bytes) => new TextAsset(bytes),
        [typeof(Mesh)] = MeshFile.Read,
        [typeof(Font)] = (name, bytes) => new Font(name, bytes),
        [typeof(Shader)] = ShaderFile.Read,
        [typeof(Texture2D)] = (_, bytes) => Texture2D.TryDecode(bytes, out Texture2D? texture) ? texture! : throw new InvalidDataException("The picture cannot be read."),
    };

    /// <summary>None for a class that is only its fields.</summary>
    public static StageObject? Decode(Type type, string name, byte[] bytes) => Forms.TryGetValue(type, out var decode) ? decode(name, bytes) : null;
}
