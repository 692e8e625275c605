using System.Collections.Concurrent;
using Stage.Content;

namespace Stage.Assets;

/// <summary>How an asset comes out of the bytes of its file, for the classes that are more than authored fields. It runs on any thread;
/// fields that content sets follow on the main one.</summary>
public static class AssetForms
{
    private static readonly ConcurrentDictionary<Type, Func<string, byte[], ContentRecord, StageObject>> Forms = new()
    {
        [typeof(TextAsset)] = (_, bytes, _) => new TextAsset(bytes),
        [typeof(Mesh)] = (name, bytes, _) => MeshFile.Read(name, bytes),
        [typeof(Font)] = (name, bytes, _) => new Font(name, bytes),
        [typeof(Shader)] = (name, bytes, _) => new Shader(System.Text.Encoding.UTF8.GetString(bytes), name + ".glsl"),
        [typeof(Texture2D)] = (_, bytes, _) => Texture2D.TryDecode(bytes, out Texture2D? texture) ? texture! : throw new InvalidDataException("The picture cannot be read."),
    };

    /// <param name="decode">Gets the asset's name, the file's bytes and the settings beside it.</param>
    public static void Add(Type type, Func<string, byte[], ContentRecord, StageObject> decode) => Forms[type] = decode;

    internal static StageObject? Decode(Type type, string name, byte[] bytes, ContentRecord settings) =>
        Forms.TryGetValue(type, out var decode) ? decode(name, bytes, settings) : null;
}
