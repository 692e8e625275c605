using System.Buffers.Binary;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;
using Stage.Content;

namespace Packer;

/// <summary>Reads a glTF file and the files that it names, and rejects sizes that only a damaged one has.</summary>
internal static class ModelFile
{
    private const int MaxElements = 1 << 24;
    private const int HeaderSize = 12;
    private const int ChunkHeaderSize = 8;

    public static ModelRoot Read(AssetCompiler compiler, string path)
    {
        byte[] bytes = compiler.ReadBytes(path);
        if (bytes.AsSpan().StartsWith("glTF"u8))
            CheckChunks(bytes);
        ReadContext context = ReadContext.Create(name => ReadBeside(compiler, path, name));
        context.Validation = ValidationMode.TryFix; // Strict validation refuses files that every viewer shows.
        ModelRoot model = context.ReadSchema2(new MemoryStream(bytes));
        // An accessor without a buffer stands for zeros, so the file's size does not limit its count.
        if (model.LogicalAccessors.Sum(accessor => (long)(uint)accessor.Count) > MaxElements)
            throw new ContentException($"The model has more than {MaxElements} elements.");
        return model;
    }

    /// <summary>The library allocates whatever length a chunk claims.</summary>
    private static void CheckChunks(ReadOnlySpan<byte> bytes)
    {
        long at = HeaderSize;
        while (at + ChunkHeaderSize <= bytes.Length)
            at += ChunkHeaderSize + (long)BinaryPrimitives.ReadUInt32LittleEndian(bytes[(int)at..]);
        if (at != bytes.Length)
            throw new ContentException("The model is damaged: its chunks do not add up to its size.");
    }

    /// <summary>Only files among the sources can be named, whatever the address says.</summary>
    private static byte[] ReadBeside(AssetCompiler compiler, string model, string name)
    {
        string path = Path.GetFullPath(Uri.UnescapeDataString(name), "/" + Path.GetDirectoryName(model))[1..];
        return compiler.Exists(path)
            ? compiler.ReadBytes(path)
            : throw new ContentException($"The model needs the file \"{path}\".");
    }
}
