using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>An asset that is ready to be packed.</summary>
/// <param name="Path">Where the program finds it.</param>
/// <param name="Source">The file it came from, for errors.</param>
internal sealed record PackedAsset(string Path, Type? Type, string Source, StoredBytes Bytes, List<AssetUse> Uses)
{
    public string TypeName => Type?.FullName ?? AssetLibrary.SceneType;

    /// <summary>Writes a pack of these assets, reading one after the other.</summary>
    public static void WritePack(Stream to, IReadOnlyList<PackedAsset> assets, byte[]? key) =>
        PackFile.Write(to, [.. assets.Select(asset => asset.Entry)], i => assets[i].Bytes.Read(), key);

    private PackEntry Entry => new(Path, TypeName, [.. Uses.Select(use => use.Path).Distinct()]);

    /// <summary>Builds an asset's bytes: its fields, followed by its binary data or objects.</summary>
    public static byte[] Payload(ContentRecord fields, Action<BinaryWriter> rest)
    {
        using MemoryStream bytes = new();
        BinaryWriter to = new(bytes);
        fields.Write(to);
        rest(to);
        to.Flush();
        return bytes.ToArray();
    }
}

/// <summary>A reference from a field to another asset.</summary>
internal sealed record AssetUse(string Path, Type Type, int Line)
{
    /// <summary>A field of a component's type may hold a template that has one.</summary>
    public bool Fits(PackedAsset asset) =>
        asset.Type is { } type
        && (type.IsAssignableTo(Type) || (type == typeof(SceneObject) && Type.IsAssignableTo(typeof(Component))));
}
