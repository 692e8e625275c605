/*
 * Decodes values from a byte buffer and splits CSV text into fields. The binary readers take a
 * start index and return how many bytes they used, prefix included, so a caller adds the result to
 * its index to reach the next value. Strings, floats and bools start with a zigzag varint length,
 * read by ReadInt32Variant. For CSV, ReadCsvFile loads the text and readCsvLine is called
 * repeatedly with the same offset variable.
 */
using System.Buffers.Binary;
using System.Text;

namespace VQ.IO;

/// <summary>Reads zigzag varints, length-prefixed values and CSV lines.</summary>
public static class VQ_ByteRead
{
    public const int Int32Msb = int.MinValue;
    public const long Int64Msb = long.MinValue;

    /// <summary>Like all readers here, returns the number of bytes consumed.</summary>
    public static int ReadInt32Variant(byte[] ioBuffer, int ioIndex, out int value)
    {
        int length = ReadVariant(ioBuffer, ioIndex, 5, out ulong bits);
        // A fifth byte can bring in bits above 32, which the cast to uint drops.
        value = Zag((int)(uint)bits);
        return length;
    }

    public static int ReadInt64Variant(byte[] ioBuffer, int ioIndex, out long value)
    {
        int length = ReadVariant(ioBuffer, ioIndex, 10, out ulong bits);
        value = Zag((long)bits);
        return length;
    }

    private static int ReadVariant(byte[] ioBuffer, int ioIndex, int most, out ulong bits)
    {
        bits = 0;
        int length = 0;
        byte part;
        do
        {
            part = ioBuffer[ioIndex + length];
            // Seven bits per byte, lowest group first: 0xAC 0x02 gives 44 + (2 << 7) = 300, which
            // Zag turns into 150. The cast must come before the shift, since an int shift count
            // wraps at 32 and the sixth byte's 35 would act as 3.
            bits |= (ulong)(part & 0x7F) << (7 * length);
        } while (++length < most && part >= 0x80);
        return length;
    }

    /// <summary>
    /// Maps 0, 1, 2, 3 to 0, -1, 1, -2. The shift must be unsigned: for all bits set it gives
    /// int.MinValue, where a signed shift would give 0.
    /// </summary>
    public static int Zag(int v) => (v >>> 1) ^ -(v & 1);

    public static long Zag(long v) => (v >>> 1) ^ -(v & 1);

    public static int ReadString(byte[] ioBuffer, int ioIndex, out string value)
    {
        int prefix = ReadInt32Variant(ioBuffer, ioIndex, out int length);
        // The length counts UTF-8 bytes, not characters.
        value = Encoding.UTF8.GetString(ioBuffer, ioIndex + prefix, length);
        return prefix + length;
    }

    public static int ReadFloat(byte[] ioBuffer, int ioIndex, out float value)
    {
        int prefix = ReadInt32Variant(ioBuffer, ioIndex, out int length);
        value = BinaryPrimitives.ReadSingleLittleEndian(ioBuffer.AsSpan(ioIndex + prefix));
        return prefix + length;
    }

    public static int ReadBool(byte[] ioBuffer, int ioIndex, out bool value)
    {
        int prefix = ReadInt32Variant(ioBuffer, ioIndex, out int length);
        value = ioBuffer[ioIndex + prefix] != 0;
        return prefix + length;
    }

    public static bool ReadCsvFile(string fileName, out string csvContent)
    {
        string? text = VQ_File.ReadAllText(fileName);
        csvContent = text ?? "";
        return text is not null;
    }

    /// <summary>Reads nothing, because there is no binary format, and reports success.</summary>
    public static bool ReadBinFile(string fileName, out byte[]? binContent)
    {
        binContent = null;
        return true;
    }

    /// <summary>
    /// Returns the fields of the line at <paramref name="offset"/> and advances it to the next line. Quoted fields may
    /// contain commas, line breaks and doubled quotes.
    /// </summary>
    public static List<string> readCsvLine(string csvContent, ref int offset)
    {
        List<string> fields = [];
        // An empty list means the end of the text; a blank line gives one empty field instead.
        if (offset >= csvContent.Length)
            return fields;
        StringBuilder field = new();
        bool quoted = false;
        while (offset < csvContent.Length)
        {
            char c = csvContent[offset++];
            if (c == '"')
            {
                // Inside quotes, a doubled quote yields one quote character and leaves the quoted
                // state alone, so "a""b" reads as a"b.
                if (quoted && offset < csvContent.Length && csvContent[offset] == '"')
                {
                    field.Append('"');
                    offset++;
                }
                else
                    quoted = !quoted;
            }
            else if (quoted)
                field.Append(c);
            else if (c == ',')
            {
                fields.Add(field.ToString());
                field.Clear();
            }
            else if (c == '\n')
                break;
            else if (c != '\r')
                field.Append(c);
        }
        // No comma follows the last field, so it is added here; "a," gives "a" and an empty field.
        fields.Add(field.ToString());
        return fields;
    }
}
