using System.Collections.Concurrent;
using Stage.Content;

namespace Stage.Assets;

/// <summary>How an asset comes out of the bytes of its file, for the classes that are more than authored fields. It runs on any thread;
/// fields that content sets follow on the main one.</summary>
public static class AssetForms
{
    private static readonly ConcurrentDictionary<Type, Func<byte[], ContentRecord, StageObject>> Forms = new()
    {
        [typeof(TextAsset)] = (bytes, _) => new TextAsset(bytes),
        [typeof(Texture2D)] = (bytes, _) => Texture2D.TryDecode(bytes, out Texture2D? texture) ? texture! : throw new InvalidDataException("The picture cannot be read."),
    };

    /// <param name="decode">Gets the file's bytes and the settings beside it.</param>
    public static void Add(Type type, Func<byte[], ContentRecord, StageObject> decode) => Forms[type] = decode;

    internal static StageObject? Decode(Type type, byte[] bytes, ContentRecord settings) =>
        Forms.TryGetValue(type, out var decode) ? decode(bytes, settings) : null;
}
