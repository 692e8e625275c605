using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Storm;

/// <summary>
/// The phone's storage. For root it is an ext4 file system of its own, whose power can be cut: what the system had not
/// written by then is lost. For others it is a folder.
/// </summary>
internal sealed partial class Disk(string folder, bool isReal) : IDisposable
{
    /// <summary>Seconds between two commits of the journal. The default of 5 would only make the runs longer.</summary>
    private const int Commit = 1;
    private const nuint Shutdown = 0x8004587d; // FS_IOC_SHUTDOWN
    private const int WithoutFlush = 2;

    /// <summary>Or a client that starts at this moment would hold the disk until it ends.</summary>
    private const int CloseOnExec = 0x80000;

    private bool isMounted;

    public string Folder => folder;
    private string Image => folder + ".image";

    /// <summary>Empties the disk.</summary>
    public void Format()
    {
        Unmount();
        if (Directory.Exists(folder))
            Directory.Delete(folder, true);
        Directory.CreateDirectory(folder);
        if (!isReal)
            return;
        File.Delete(Image);
        Run("truncate", "-s", "256M", Image);
        Run("mkfs.ext4", "-q", "-F", Image);
        Mount();
    }

    /// <summary>From this moment on nothing more reaches the disk. Call <see cref="Restart"/> when its users have ended.</summary>
    public void CutPower()
    {
        int directory = Open(folder, CloseOnExec);
        int flags = WithoutFlush;
        int result = Control(directory, Shutdown, ref flags);
        Close(directory);
        if (result != 0)
            throw new IOException("The file system cannot be shut down.");
    }

    public void Restart()
    {
        Unmount();
        Mount();
    }

    private void Mount()
    {
        Run("mount", "-o", $"loop,commit={Commit}", Image, folder);
        isMounted = true;
    }

    private void Unmount()
    {
        // A process that another thread is starting holds all open files until its program is loaded.
        if (isMounted && !SpinWait.SpinUntil(() => Unmount(folder) == 0, 10_000))
            throw new IOException($"{folder} is still in use.");
        isMounted = false;
    }

    public void Dispose() => Unmount();

    private static void Run(string program, params string[] arguments)
    {
        using Process process = Process.Start(program, arguments);
        process.WaitForExit();
        if (process.ExitCode != 0)
            throw new IOException($"{program} {string.Join(' ', arguments)} ended with {process.ExitCode}");
    }

    [LibraryImport("libc", EntryPoint = "open", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int Open(string path, int flags);

    [LibraryImport("libc", EntryPoint = "umount", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int Unmount(string path);

    [LibraryImport("libc", EntryPoint = "ioctl")]
    private static partial int Control(int file, nuint request, ref int flags);

    [LibraryImport("libc", EntryPoint = "close")]
    private static partial int Close(int file);
}
