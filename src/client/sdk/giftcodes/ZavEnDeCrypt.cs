using System.Security.Cryptography;
using System.Text;

namespace Zav;

/// <summary>
/// Obfuscates the exchange service's form text. The key stream is the key's MD5 digest in hexadecimal, repeated.
/// </summary>
public static class ZavEnDeCrypt
{
    public static string GetMd5Hash(HashAlgorithm md5, string input) =>
        Convert.ToHexStringLower(md5.ComputeHash(Encoding.UTF8.GetBytes(input)));

    /// <summary>Returns Base64, or null if the content or key is missing.</summary>
    public static string? encrypt(string content, string key) =>
        Guard(() => Convert.ToBase64String(Shift(Encoding.UTF8.GetBytes(content), key, 1)));

    /// <summary>Returns null if the content is not Base64.</summary>
    public static string? decrypt(string content, string key) =>
        Guard(() => Encoding.UTF8.GetString(Shift(Convert.FromBase64String(content), key, -1)));

    /// <summary>Prints a sample in both directions, to compare with the service's own scrambler.</summary>
    public static void Main(string[] args)
    {
        const string TestKey = "1234567890";
        Console.WriteLine(encrypt("{test: 1, str: 'ddd'}", TestKey));
        Console.WriteLine(decrypt("4KyVqtprhpSSWKXYo21SjZ3Gxleu", TestKey));
    }

    private static byte[] Shift(byte[] data, string key, int direction)
    {
        using MD5 md5 = MD5.Create();
        string stream = GetMd5Hash(md5, key);
        for (int i = 0; i < data.Length; i++)
            data[i] = (byte)(data[i] + direction * stream[i % stream.Length]);
        return data;
    }

    private static string? Guard(Func<string> make)
    {
        try
        {
            return make();
        }
        catch (Exception error)
        {
            Console.WriteLine("Generic Exception Handler: {0}", error);
            return null;
        }
    }
}
