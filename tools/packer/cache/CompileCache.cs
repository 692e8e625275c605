using System.Security.Cryptography;
using System.Text;
using Stage;

namespace Packer;

/// <summary>
/// Keeps the last result of compiling each source, one file for each. A file begins with the result's description and a
/// checksum over that and the version of the tools, so one that is damaged or was written by other code is ignored and
/// written again. The bytes of the result follow, and stay in the file until they are needed.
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
        CompileResult? result = null;
        if (File.Exists(file))
            Attempt(() => result = Open(file));
        return result;
    }

    /// <summary>Returns the same result with its bytes in the cache, or as it is if that cannot be written.</summary>
    public CompileResult Write(string source, CompileResult result)
    {
        string file = FileOf(source);
        using MemoryStream description = new();
        result.Describe(new BinaryWriter(description));
        Attempt(() =>
        {
            WholeFile.Write(
                file,
                to =>
                {
                    BinaryWriter writer = new(to);
                    writer.Write((int)description.Length);
                    writer.Write(description.ToArray());
                    writer.Write(Checksum(description.ToArray()));
                    foreach (StoredBytes bytes in result.Contents)
                        writer.Write(bytes.Read());
                }
            );
            result = Open(file) ?? result;
        });
        return result;
    }

    /// <summary>Deletes the entries of sources that no longer exist.</summary>
    public void DeleteUnused() =>
        Attempt(() =>
        {
            foreach (string file in Directory.GetFiles(folder, "*" + Extension).Except(used))
                File.Delete(file);
        });

    private CompileResult? Open(string file)
    {
        using BinaryReader from = new(File.OpenRead(file));
        long left = from.BaseStream.Length - sizeof(int) - SHA256.HashSizeInBytes;
        int length = left < 0 ? -1 : from.ReadInt32();
        if (length < 0 || length > left)
            return null;
        byte[] description = from.ReadBytes(length);
        if (!from.ReadBytes(SHA256.HashSizeInBytes).AsSpan().SequenceEqual(Checksum(description)))
            return null;
        return CompileResult.Read(new BinaryReader(new MemoryStream(description)), file, from.BaseStream.Position);
    }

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
