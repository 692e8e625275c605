using Stage.Assets;

namespace Packer;

/// <summary>What compiling one source produced, and a fingerprint of each input that it was produced from.</summary>
internal sealed record CompileResult(
    (CompilerInput Input, string Fingerprint)[] Inputs,
    PackedAsset[] Assets,
    (string Path, byte[] Bytes)[] Files
)
{
    public void Write(BinaryWriter to)
    {
        WriteList(
            to,
            Inputs,
            row =>
            {
                to.Write((byte)row.Input.Kind);
                to.Write(row.Input.Path);
                to.Write(row.Fingerprint);
            }
        );
        WriteList(to, Assets, asset => WriteAsset(to, asset));
        WriteList(
            to,
            Files,
            file =>
            {
                to.Write(file.Path);
                to.WriteArray(file.Bytes);
            }
        );
    }

    public static CompileResult Read(BinaryReader from) =>
        new(
            ReadList(from, () => (new CompilerInput((InputKind)from.ReadByte(), from.ReadString()), from.ReadString())),
            ReadList(from, () => ReadAsset(from)),
            ReadList(from, () => (from.ReadString(), from.ReadArray<byte>()))
        );

    public static void WriteAsset(BinaryWriter to, PackedAsset asset)
    {
        to.Write(asset.Path);
        to.Write(asset.Type?.AssemblyQualifiedName ?? "");
        to.Write(asset.Source);
        to.WriteArray(asset.Bytes);
        WriteList(
            to,
            asset.Uses,
            use =>
            {
                to.Write(use.Path);
                to.Write(use.Type.AssemblyQualifiedName!);
                to.Write(use.Line);
            }
        );
    }

    private static PackedAsset ReadAsset(BinaryReader from) =>
        new(
            from.ReadString(),
            ReadType(from),
            from.ReadString(),
            from.ReadArray<byte>(),
            [.. ReadList(from, () => new AssetUse(from.ReadString(), ReadType(from)!, from.ReadInt32()))]
        );

    private static Type? ReadType(BinaryReader from) =>
        from.ReadString() is { Length: > 0 } name ? Type.GetType(name, throwOnError: true) : null;

    private static void WriteList<T>(BinaryWriter to, IReadOnlyCollection<T> items, Action<T> write)
    {
        to.Write(items.Count);
        foreach (T item in items)
            write(item);
    }

    private static T[] ReadList<T>(BinaryReader from, Func<T> read) =>
        [.. Enumerable.Range(0, from.ReadInt32()).Select(_ => read())];
}
