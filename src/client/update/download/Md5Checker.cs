using System.Security.Cryptography;

namespace VQ.Manager;

/// <summary>Computes MD5 hashes of files without loading them into memory.</summary>
public static class Md5Checker
{
    private const int C_MD5_READ_SIZE = 16384;

    /// <summary>Returns true if a listed file is there and whole.</summary>
    internal static bool IsWhole(string file, long size, string md5) =>
        new FileInfo(file) is { Exists: true } found && found.Length == size && GetMD5(file) == md5;

    /// <summary>Returns 32 lower-case hex digits. Throws if the file cannot be read.</summary>
    public static string GetMD5(string file)
    {
        using Microsoft.Win32.SafeHandles.SafeFileHandle handle = File.OpenHandle(
            file,
            FileMode.Open,
            FileAccess.Read,
            FileShare.Read,
            FileOptions.SequentialScan
        );
        using IncrementalHash md5 = IncrementalHash.CreateHash(HashAlgorithmName.MD5);
        Span<byte> block = stackalloc byte[C_MD5_READ_SIZE];
        for (long at = 0; RandomAccess.Read(handle, block, at) is > 0 and var read; at += read)
            md5.AppendData(block[..read]);
        return Convert.ToHexStringLower(md5.GetCurrentHash());
    }
}
