namespace Stage;

/// <summary>The unchanged bytes of a file.</summary>
public sealed class TextAsset(byte[] bytes) : StageObject
{
    public byte[] Bytes { get; } = bytes;
    public string Text => Decode(Bytes);

    /// <summary>Decodes UTF-8, skipping a byte order mark.</summary>
    internal static string Decode(ReadOnlySpan<byte> bytes) =>
        System.Text.Encoding.UTF8.GetString(bytes.StartsWith("\uFEFF"u8) ? bytes[3..] : bytes);

    internal override TextAsset Copy() => new([.. Bytes]) { Name = Name };

    internal override long MemoryBytes => base.MemoryBytes + Bytes.Length;

    [Assets.AssetLoader]
    private static TextAsset Load(string name, byte[] bytes) => new(bytes);
}
