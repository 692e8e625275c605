using System.Text;
using RandData;
using VQ.IO;
using VQEngine.Engine.Net.TCP;

namespace Client.Tests;

/// <summary>
/// Tests the ciphers with the settings of the documentation. Expected cipher texts come from openssl.
/// </summary>
public sealed class CipherTests : HostTest
{
    public CipherTests() =>
        Configure(File.ReadAllText(Repository.File("docs/content/ciphers.md")).Split("```")[1]["ini".Length..]);

    private static void Configure(string ini) => VQ_Config.GetInstance().LoadConfigINI(Encoding.UTF8.GetBytes(ini));

    [Fact]
    public void The_text_ciphers_agree_with_the_standard_ones()
    {
        Assert.Equal("5D41402ABC4B2A76B9719D911017C592", VQ_Crypto.MD5Encrypt("hello"));
        Assert.Equal("uhbGoCVxJa8=", VQ_Crypto.DESEncrypt("hello", "12345678"));
        Assert.Equal("67fHA+Z12z2jlwOLTBeCPA==", VQ_Crypto.AESEncrypt("hello", "1234567890123456"));
        Assert.Equal("C11/5wfprTs=", VQ_Crypto.RC2Encrypt("hello", "1234567890123456"));
        Assert.Equal("hello", VQ_Crypto.AESDecrypt("67fHA+Z12z2jlwOLTBeCPA==", "1234567890123456"));
        Assert.Equal("你好", VQ_Crypto.RC2Decrypt(VQ_Crypto.RC2Encrypt("你好", "12345"), "12345"));
        Assert.Equal([7], VQ_Crypto.DESDecrypt([0, .. VQ_Crypto.DESEncrypt([7], "12345678"), 0], 1, 8, "12345678"));

        string nested = VQ_Crypto.DES3Encrypt("hello", "first..1", "second.2", "12345678");
        Assert.Equal("uhbGoCVxJa8=", VQ_Crypto.DESDecrypt(VQ_Crypto.DESDecrypt(nested, "first..1"), "second.2"));
        Assert.Equal("hello", VQ_Crypto.DES3Decrypt(nested, "first..1", "second.2", "12345678"));

        Configure("[Cipher]\nDesVector=0102030405060708");
        Assert.Equal("z22d60mvVJo=", VQ_Crypto.DESEncrypt("hello", "12345678"));
    }

    [Theory]
    [InlineData("", "12345678", "明文不得为空！")]
    [InlineData("a", "", "密钥不得为空！")]
    [InlineData("a", "1234567", "密钥必须为8位")]
    [InlineData("a", "1234567密", "密钥必须为8位")]
    public void Invalid_input_is_refused(string text, string key, string message) =>
        Assert.Equal(message, Assert.Throws<ArgumentException>(() => VQ_Crypto.DESEncrypt(text, key)).Message);

    [Theory]
    [InlineData("")]
    [InlineData("[Cipher]\nAesVector=00\nXorTable=1,2\nScramblerSeed=")]
    public void No_cipher_works_without_its_setting(string ini)
    {
        MMRandData.GetLKey(0);
        Configure(ini);
        Assert.Throws<InvalidOperationException>(() => VQ_Crypto.AESEncrypt("a", "1234567890123456"));
        Assert.Throws<InvalidOperationException>(() => VQ_Encrypt.EncryptBytes([1]));
        Assert.Throws<InvalidOperationException>(() => MMRandData.GetLKey(0));
    }

    [Fact]
    public void The_xor_repeats_its_table_and_stops_at_the_end_of_the_data()
    {
        byte[] encrypted = VQ_Encrypt.EncryptBytes(new byte[28]);
        Assert.Equal([25, 26, 1, 2], encrypted[24..]);
        Assert.Equal(new byte[28], VQ_Encrypt.DecryptBytes(encrypted));

        byte[] part = [1, 1, 1];
        VQ_Encrypt.Xor(part, 1, [0x102, -1], 1, 9);
        Assert.Equal([1, 0xFE, 3], part);
    }

    [Fact]
    public void The_scrambler_swaps_xors_and_multiplies()
    {
        byte[] data = [9, 1, 2, 3, 4, 5, 6, 9];
        MMRandData.my_encode(new(a: 3, b: 0, c: 1, k: [0x10, 0, 0, 0, 0x20, 0, 0, 0]), data, 6, 1);
        Assert.Equal([9, 0x43, 6, 12, 9, 0x25, 1, 9], data);
    }

    [Fact]
    public void Every_key_of_the_scrambler_restores_data_of_any_length_and_touches_nothing_else()
    {
        Random random = new(1);
        for (uint position = 0; position < 1100; position++)
        {
            int length = (int)position % 41;
            byte[] plain = new byte[length + 4];
            random.NextBytes(plain);
            foreach (lkey_t key in new[] { MMRandData.GetLKey(position), MMRandData.GenLKey(plain, plain.Length) })
            {
                byte[] data = [.. plain];
                MMRandData.my_encode(key, data, length, 2);
                Assert.Equal([.. plain[..2], .. plain[^2..]], (byte[])[.. data[..2], .. data[^2..]]);
                Assert.True(length < 4 || !data.SequenceEqual(plain));
                MMRandData.my_decode(key, data, length, 2);
                Assert.Equal(plain, data);
            }
        }
    }

    [Fact]
    public void A_seed_always_gives_the_same_keys()
    {
        lkey_t key = MMRandData.GenLKey("The quick brown fox jum"u8.ToArray(), 23);
        Assert.Equal("D4A215F1 6C51759A F332BD7A43C26709", $"{key.a:X8} {key.c:X8} {Convert.ToHexString(key.k)}");
    }
}
