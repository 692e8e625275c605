using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>An asset that is ready to be packed.</summary>
/// <param name="Path">Where the program finds it.</param>
/// <param name="Source">The file it came from, for errors.</param>
internal sealed record PackedAsset(string Path, Type? Type, string Source, byte[] Bytes, List<AssetUse> Uses)
{
    public string TypeName => Type?.FullName ?? AssetLibrary.SceneType;

    public (PackEntry, byte[]) Entry =>
        (new PackEntry(Path, TypeName, [.. Uses.Select(use => use.Path).Distinct()]), Bytes);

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
