/*
 * Wraps whole-file access so that callers check for null instead of catching exceptions. The
 * public read and write methods pass a delegate to the private Read or Write, which runs it inside
 * a try block and logs what it throws. Texts are turned into UTF-8 bytes with a byte-order mark
 * before they reach WholeFile.Write.
 */
using System.Text;

namespace VQ.IO;

/// <summary>
/// Reads and writes whole files, creating missing folders. Failures go to the debug log, and a failed read returns
/// null.
/// </summary>
public static class VQ_File
{
    public static bool Exists(string fileName) => File.Exists(fileName);

    /// <summary>
    /// A missing file is ignored, but an exception from the deletion itself reaches the caller.
    /// </summary>
    public static void Delete(string fileName)
    {
        if (File.Exists(fileName))
            File.Delete(fileName);
    }

    public static string? ReadAllText(string fileName) => Read(() => File.ReadAllText(fileName));

    public static byte[]? ReadAllBytes(string fileName) => Read(() => File.ReadAllBytes(fileName));

    public static string[]? ReadWithLine(string fileName)
    {
        if (File.Exists(fileName))
            return Read(() => File.ReadAllLines(fileName));
        D.LogErrorForce(fileName + "不存在");
        return null;
    }

    public static void WriteAllText(string fileName, string data) => Write(fileName, () => WithByteOrderMark(data));

    public static void WriteAllBytes(string fileName, byte[] data) => Write(fileName, () => data);

    /// <summary>
    /// The last line gets a line break too, and an empty list writes the byte-order mark alone.
    /// </summary>
    public static void WriteWithLine(string fileName, IEnumerable<string> contentList) =>
        Write(fileName, () => WithByteOrderMark(string.Concat(contentList.Select(line => line + Environment.NewLine))));

    /// <summary>Written texts begin with the byte-order mark.</summary>
    private static byte[] WithByteOrderMark(string text) =>
        [.. Encoding.UTF8.Preamble, .. Encoding.UTF8.GetBytes(text)];

    private static T? Read<T>(Func<T> read)
        where T : class
    {
        try
        {
            return read();
        }
        catch (Exception error)
        {
            D.LogErrorForce(error.StackTrace);
            return null;
        }
    }

    /// <summary>
    /// Content is a delegate so that building the bytes also runs inside the try block: null text
    /// is logged, not thrown.
    /// </summary>
    private static void Write(string fileName, Func<byte[]> content)
    {
        try
        {
            WholeFile.Write(fileName, content());
        }
        catch (Exception error)
        {
            D.LogErrorForce(error.StackTrace);
        }
    }
}
