using VQ.IO;

namespace VQ.TCP;

/// <summary>
/// Reads the secrets of the cipher routines from the configuration section "Cipher". A missing or invalid setting
/// throws an exception that names the setting but not its value.
/// </summary>
internal static class CipherSettings
{
    public static string Text(string name) =>
        VQ_Config.GetInstance().GetValue("Cipher", name) is { Length: > 0 } value
            ? value
            : throw new InvalidOperationException($"The setting Cipher@{name} is missing.");

    /// <summary>Bytes are written in hexadecimal.</summary>
    public static byte[] Bytes(string name, int count) =>
        Text(name) is var digits && digits.Length == count * 2 && digits.All(char.IsAsciiHexDigit)
            ? Convert.FromHexString(digits)
            : throw new InvalidOperationException($"The setting Cipher@{name} needs {count * 2} hexadecimal digits.");

    public static int[] Numbers(string name, int count) =>
        Text(name).Split(',') is var items && items.Length == count && items.All(item => int.TryParse(item, out _))
            ? Array.ConvertAll(items, int.Parse)
            : throw new InvalidOperationException($"The setting Cipher@{name} needs {count} comma-separated integers.");
}
