using System.Runtime.InteropServices;

namespace Stage;

/// <summary>The system's sound and display libraries print to the terminal while they probe for devices.</summary>
internal static partial class StandardError
{
    private const int Descriptor = 2;

    /// <summary>Discards everything that the process writes to its standard error while the action runs.</summary>
    public static T Silenced<T>(Func<T> action)
    {
        using var discard = File.OpenHandle("/dev/null", FileMode.Open, FileAccess.Write, FileShare.ReadWrite);
        int saved = dup(Descriptor);
        dup2((int)discard.DangerousGetHandle(), Descriptor);
        try
        {
            return action();
        }
        finally
        {
            dup2(saved, Descriptor);
            close(saved);
        }
    }

    [LibraryImport("libc")]
    private static partial int dup(int descriptor);

    [LibraryImport("libc")]
    private static partial int dup2(int from, int to);

    [LibraryImport("libc")]
    private static partial int close(int descriptor);
}
