namespace Packer;

/// <summary>What compiling one source produced, and a fingerprint of each input that it was produced from.</summary>
internal sealed record CompileResult(
    (CompilerInput Input, string Fingerprint)[] Inputs,
    PackedAsset[] Assets,
    (string Path, StoredBytes Bytes)[] Files
)
{
    /// <summary>The bytes of the assets and then of the files, which the description only names.</summary>
    public IEnumerable<StoredBytes> Contents =>
        [.. Assets.Select(asset => asset.Bytes), .. Files.Select(file => file.Bytes)];

    public void Describe(BinaryWriter to)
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
        WriteList(to, Assets, asset => DescribeAsset(to, asset));
        WriteList(
            to,
            Files,
            file =>
            {
                to.Write(file.Path);
                DescribeBytes(to, file.Bytes);
            }
        );
    }

    /// <param name="file">The file with the contents, which begin at the offset.</param>
    public static CompileResult Read(BinaryReader from, string file, long offset)
    {
        Dictionary<string, Type?> types = new() { [""] = null };
        return new(
            ReadList(from, () => (new CompilerInput((InputKind)from.ReadByte(), from.ReadString()), from.ReadString())),
            ReadList(from, ReadAsset),
            ReadList(from, () => (from.ReadString(), ReadBytes()))
        );

        PackedAsset ReadAsset() =>
            new(
                from.ReadString(),
                ReadType(),
                from.ReadString(),
                ReadBytes(),
                [.. ReadList(from, () => new AssetUse(from.ReadString(), ReadType()!, from.ReadInt32()))]
            );

        Type? ReadType()
        {
            string name = from.ReadString();
            return types.TryGetValue(name, out Type? known) ? known : types[name] = Type.GetType(name, true);
        }

        StoredBytes ReadBytes()
        {
            StoredBytes bytes = new(file, offset, from.ReadInt32(), from.ReadString());
            offset += bytes.Length;
            return bytes;
        }
    }

    public static void DescribeAsset(BinaryWriter to, PackedAsset asset)
    {
        to.Write(asset.Path);
        to.Write(asset.Type?.AssemblyQualifiedName ?? "");
        to.Write(asset.Source);
        DescribeBytes(to, asset.Bytes);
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

    private static void DescribeBytes(BinaryWriter to, StoredBytes bytes)
    {
        to.Write(bytes.Length);
        to.Write(bytes.Hash);
    }

    private static void WriteList<T>(BinaryWriter to, IReadOnlyCollection<T> items, Action<T> write)
    {
        to.Write(items.Count);
        foreach (T item in items)
            write(item);
    }

    private static T[] ReadList<T>(BinaryReader from, Func<T> read) =>
        [.. Enumerable.Range(0, from.ReadInt32()).Select(_ => read())];
}
