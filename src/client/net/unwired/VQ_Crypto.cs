/*
 * Turns text or bytes into encrypted form and back with DES, RC2 or AES, and hashes text with MD5.
 * Each public cipher method pairs a factory, such as CreateDes, with a helper: the text helpers
 * handle UTF-8 and Base64 around the byte helpers Encrypt and Decrypt. Those reject empty input,
 * have the factory build a cipher from the key bytes, use it once and dispose of it. Both peers
 * need the same key and the same vector setting.
 */
using System.Security.Cryptography;
using System.Text;
using VQ.TCP;

namespace VQEngine.Engine.Net.TCP;

/// <summary>
/// Text ciphers in CBC mode with PKCS #7 padding. Texts and keys are encoded as UTF-8, and encrypted text as Base64.
/// The initialisation vectors are fixed settings, so equal texts encrypt alike: use these only where a peer needs them.
/// </summary>
public static class VQ_Crypto
{
    private const string EmptyPlainText = "明文不得为空！";
    private const string EmptyCipherText = "密文不得为空！";
    private const string EmptyKey = "密钥不得为空！";

    /// <summary>Returns the hash as upper-case hexadecimal digits.</summary>
    public static string MD5Encrypt(string text) => Convert.ToHexString(MD5.HashData(BytesOf(text, EmptyPlainText)));

    public static string DESEncrypt(string text, string key) => EncryptText(text, key, CreateDes);

    public static byte[] DESEncrypt(byte[] bytes, string key) => Encrypt(bytes, key, CreateDes);

    public static string DESDecrypt(string text, string key) => DecryptText(text, key, CreateDes);

    /// <summary>
    /// A range outside the array throws ArgumentOutOfRangeException before the key is looked at.
    /// </summary>
    public static byte[] DESDecrypt(byte[] bytes, int offset, int count, string key) =>
        Decrypt(bytes.AsSpan(offset, count), key, CreateDes);

    /// <summary>Nests three layers of single DES, each as Base64 text. This is not standard triple DES.</summary>
    public static string DES3Encrypt(string text, string key1, string key2, string key3) =>
        DESEncrypt(DESEncrypt(DESEncrypt(text, key3), key2), key1);

    /// <summary>
    /// Peels the layers from the outside in, so key1, which encryption used last, comes first here.
    /// </summary>
    public static string DES3Decrypt(string text, string key1, string key2, string key3) =>
        DESDecrypt(DESDecrypt(DESDecrypt(text, key1), key2), key3);

    public static string RC2Encrypt(string text, string key) => EncryptText(text, key, CreateRc2);

    public static string RC2Decrypt(string text, string key) => DecryptText(text, key, CreateRc2);

    public static string AESEncrypt(string text, string key) => EncryptText(text, key, CreateAes);

    public static string AESDecrypt(string text, string key) => DecryptText(text, key, CreateAes);

    /// <summary>
    /// The length counts UTF-8 bytes, not characters: eight ASCII letters pass, but three Chinese
    /// characters make 9 bytes and fail.
    /// </summary>
    private static SymmetricAlgorithm CreateDes(byte[] key) =>
        key.Length == 8 ? Prepare(DES.Create(), key, "DesVector") : throw new ArgumentException("密钥必须为8位");

    private static SymmetricAlgorithm CreateRc2(byte[] key) =>
        key.Length is >= 5 and <= 16
            ? Prepare(RC2.Create(), key, "Rc2Vector")
            : throw new ArgumentException("密钥必须为5-16位");

    /// <summary>
    /// Has no length check of its own: the Key setter throws CryptographicException unless the key
    /// has 16, 24 or 32 bytes.
    /// </summary>
    private static SymmetricAlgorithm CreateAes(byte[] key) => Prepare(Aes.Create(), key, "AesVector");

    private static SymmetricAlgorithm Prepare(SymmetricAlgorithm cipher, byte[] key, string vectorSetting)
    {
        // BlockSize is in bits, so this asks for 64 / 8 = 8 bytes for DES and RC2, and 128 / 8 =
        // 16 for AES.
        cipher.IV = CipherSettings.Bytes(vectorSetting, cipher.BlockSize / 8);
        cipher.Key = key;
        return cipher;
    }

    private static string EncryptText(string text, string key, Func<byte[], SymmetricAlgorithm> create) =>
        Convert.ToBase64String(Encrypt(BytesOf(text, EmptyPlainText), key, create));

    /// <summary>
    /// Null becomes an empty string and so zero bytes, which Decrypt reports as empty encrypted
    /// text. Malformed Base64 throws FormatException.
    /// </summary>
    private static string DecryptText(string text, string key, Func<byte[], SymmetricAlgorithm> create) =>
        Encoding.UTF8.GetString(Decrypt(Convert.FromBase64String(text ?? ""), key, create));

    private static byte[] Encrypt(ReadOnlySpan<byte> plain, string key, Func<byte[], SymmetricAlgorithm> create)
    {
        if (plain.IsEmpty)
            throw new ArgumentException(EmptyPlainText);
        using SymmetricAlgorithm cipher = create(BytesOf(key, EmptyKey));
        // Padding adds at least one byte, so 8 bytes of text become 16 under DES.
        return cipher.EncryptCbc(plain, cipher.IV);
    }

    private static byte[] Decrypt(ReadOnlySpan<byte> encrypted, string key, Func<byte[], SymmetricAlgorithm> create)
    {
        if (encrypted.IsEmpty)
            throw new ArgumentException(EmptyCipherText);
        using SymmetricAlgorithm cipher = create(BytesOf(key, EmptyKey));
        // A wrong key usually breaks the padding and throws CryptographicException, but by chance
        // it can pass and return garbage.
        return cipher.DecryptCbc(encrypted, cipher.IV);
    }

    private static byte[] BytesOf(string? text, string ifEmpty) =>
        string.IsNullOrEmpty(text) ? throw new ArgumentException(ifEmpty) : Encoding.UTF8.GetBytes(text);
}
