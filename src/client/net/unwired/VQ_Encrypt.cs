using VQ.TCP;

namespace VQ.IO;

/// <summary>
/// XORs bytes in place with the low bytes of a repeating key table. Both directions use the same table.
/// </summary>
public static class VQ_Encrypt
{
    private const int KeyLength = 26;

    public static int[] GAMESERVER_TO_CLIENT_KEY => CipherSettings.Numbers("XorTable", KeyLength);
    public static int[] CLIENT_TO_GAMESERVER_KEY => GAMESERVER_TO_CLIENT_KEY;

    public static byte[] EncryptBytes(byte[] buffer)
    {
        Xor(buffer, 0, GAMESERVER_TO_CLIENT_KEY, 0, buffer.Length);
        return buffer;
    }

    public static byte[] DecryptBytes(byte[] buffer)
    {
        Xor(buffer, 0, CLIENT_TO_GAMESERVER_KEY, 0, buffer.Length);
        return buffer;
    }

    /// <summary>Is its own inverse. It stops at the end of the buffer.</summary>
    public static void Xor(byte[] buffer, int offset, int[] key, int keyOffset, int length)
    {
        for (int i = 0; i < Math.Min(length, buffer.Length - offset); i++)
            buffer[offset + i] ^= (byte)key[(keyOffset + i) % key.Length];
    }
}
