using System.Security.Cryptography;
using System.Text;
using Stage;

namespace Packer;

/// <summary>
/// Keeps the last result of compiling each source, one file for each. A file ends with a checksum over its content and
/// the version of the tools, so one that is damaged or was written by other code is ignored and written again.
/// </summary>
internal sealed class CompileCache(string folder, string toolVersion)
{
    private const string Extension = ".compiled";

    private readonly HashSet<string> used = [];

    /// <summary>Returns null if there is no usable entry. The caller checks that the inputs are unchanged.</summary>
    public CompileResult? Read(string source)
    {
        string file = FileOf(source);
        used.Add(file);
        byte[] bytes = [];
        if (File.Exists(file))
            Attempt(() => bytes = File.ReadAllBytes(file));
        int length = bytes.Length - SHA256.HashSizeInBytes;
        return length >= 0 && bytes.AsSpan(length).SequenceEqual(Checksum(bytes.AsSpan(0, length)))
            ? CompileResult.Read(new BinaryReader(new MemoryStream(bytes, 0, length)))
            : null;
    }

    public void Write(string source, CompileResult result)
    {
        using MemoryStream bytes = new();
        result.Write(new BinaryWriter(bytes));
        bytes.Write(Checksum(bytes.GetBuffer().AsSpan(0, (int)bytes.Length)));
        Attempt(() => WholeFile.Write(FileOf(source), bytes.GetBuffer().AsSpan(0, (int)bytes.Length)));
    }

    /// <summary>Deletes the entries of sources that no longer exist.</summary>
    public void DeleteUnused() =>
        Attempt(() =>
        {
            foreach (string file in Directory.GetFiles(folder, "*" + Extension).Except(used))
                File.Delete(file);
        });

    private string FileOf(string source) =>
        Path.Combine(folder, Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(source))) + Extension);

    private byte[] Checksum(ReadOnlySpan<byte> content) =>
        HMACSHA256.HashData(Encoding.UTF8.GetBytes(toolVersion), content);

    /// <summary>A cache that cannot be read or written only makes packing slower.</summary>
    private static void Attempt(Action access)
    {
        try
        {
            access();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
    }
}
