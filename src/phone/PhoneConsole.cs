using Stage;

namespace Phone;

/// <summary>
/// Lets a developer send any message by hand, as the Java side would: each line reads "OBJECT METHOD TEXT". The text is
/// the rest of the line, and may be missing.
/// </summary>
public static class PhoneConsole
{
    /// <summary>Reads on a thread of its own until the input ends.</summary>
    public static void Listen(TextReader input) =>
        new Thread(() => DebugLog.Guard(() => Read(input))) { Name = "Phone console", IsBackground = true }.Start();

    private static void Read(TextReader input)
    {
        while (input.ReadLine() is { } line)
        {
            string[] words = line.Split(' ', 3, StringSplitOptions.RemoveEmptyEntries);
            if (words.Length >= 2)
                JavaBridge.SendMessage(words[0], words[1], words.ElementAtOrDefault(2) ?? "");
            else if (words.Length == 1)
                Console.Error.WriteLine("A message reads: OBJECT METHOD TEXT");
        }
    }
}
