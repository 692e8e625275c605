/*
 * Gets the available physical memory in bytes, from kernel32 on Windows and from a row of
 * /proc/meminfo elsewhere, and turns it into MiB. GetMemoryStatus picks the source anew on each
 * call and also leaves the result in avaliableMb, which is 0 until the first call.
 */
using System.Runtime.InteropServices;

/// <summary>Asks the operating system how much physical memory is available.</summary>
public static partial class MemoryStatus
{
    private const string MemoryFile = "/proc/meminfo";
    private const string AvailableRow = "MemAvailable:";

    [StructLayout(LayoutKind.Sequential)]
    public struct MEMORY_INFO_32
    {
        public uint dwLength;
        public uint dwMemoryLoad;
        public uint dwTotalPhys;
        public uint dwAvailPhys;
        public uint dwTotalPageFile;
        public uint dwAvailPageFile;
        public uint dwTotalVirtual;
        public uint dwAvailVirtual;
    }

    /// <summary>
    /// Kernel32 writes straight into this memory, so the order and widths of the fields must stay:
    /// two of 4 bytes and seven of 8, 64 bytes in all.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct MEMORY_INFO_64
    {
        public uint dwLength;
        public uint dwMemoryLoad;
        public ulong dwTotalPhys;
        public ulong dwAvailPhys;
        public ulong dwTotalPageFile;
        public ulong dwAvailPageFile;
        public ulong dwTotalVirtual;
        public ulong dwAvailVirtual;
        public ulong dwAvailExtendedVirtual;
    }

    /// <summary>The last result.</summary>
    [PerProcess]
    public static double avaliableMb { get; private set; }

    /// <summary>Returns MiB, or 0 if the system does not tell.</summary>
    public static double GetMemoryStatus() =>
        avaliableMb = (OperatingSystem.IsWindows() ? AskKernel() : ReadMemoryFile()) / 1024.0 / 1024.0;

    private static ulong AskKernel()
    {
        // The 4-byte fields of MEMORY_INFO_32 match the native ones only in a 32-bit process.
        if (!Environment.Is64BitProcess)
        {
            GlobalMemoryStatus(out MEMORY_INFO_32 narrow);
            return narrow.dwAvailPhys;
        }
        // The call fails unless dwLength holds the struct's size beforehand, hence ref and not
        // out.
        MEMORY_INFO_64 wide = new() { dwLength = (uint)Marshal.SizeOf<MEMORY_INFO_64>() };
        return GlobalMemoryStatusEx(ref wide) ? wide.dwAvailPhys : 0;
    }

    /// <summary>The row reads like "MemAvailable:   123456 kB".</summary>
    private static ulong ReadMemoryFile()
    {
        string? row = File.Exists(MemoryFile)
            ? File.ReadLines(MemoryFile).FirstOrDefault(line => line.StartsWith(AvailableRow, StringComparison.Ordinal))
            : null;
        // Without the file or the row, null fails to parse and gives 0. TryParse accepts the
        // spaces left around the digits: 123456 kB becomes 126418944 bytes, later 120.5625 MiB.
        return ulong.TryParse(row?[AvailableRow.Length..].Replace("kB", ""), out ulong kilobytes)
            ? kilobytes * 1024
            : 0;
    }

    [LibraryImport("kernel32")]
    private static partial void GlobalMemoryStatus(out MEMORY_INFO_32 info);

    [LibraryImport("kernel32")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool GlobalMemoryStatusEx(ref MEMORY_INFO_64 info);
}
