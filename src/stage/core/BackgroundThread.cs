using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Stage;

/// <summary>What .NET does not offer for a single thread. Both work on Linux only; elsewhere they do what is nearest.</summary>
internal static partial class BackgroundThread
{
    private const int ProcessorClock = 3;
    private const int Low = 10;
    private const int SignalOfParentsEnd = 1;
    private const int Kill = 9;

    /// <summary>The time that the current thread has spent on a processor, so that a busy machine does not count.</summary>
    public static unsafe double ProcessorSeconds
    {
        get
        {
            if (!OperatingSystem.IsLinux())
                return Stopwatch.GetElapsedTime(0).TotalSeconds;
            long* time = stackalloc long[2];
            _ = GetTime(ProcessorClock, time);
            return time[0] + time[1] * 1e-9;
        }
    }

    /// <summary>Lets all other threads go first.</summary>
    public static void LowerPriority()
    {
        if (OperatingSystem.IsLinux())
            _ = SetPriority(0, 0, Low); // 0 is the current thread here
        else
            Thread.CurrentThread.Priority = ThreadPriority.Lowest;
    }

    /// <summary>Kills this process as soon as the thread that has started it ends, or all of that thread's process.</summary>
    public static void EndProcessWithParent()
    {
        if (OperatingSystem.IsLinux())
            _ = SetProcess(SignalOfParentsEnd, Kill);
    }

    [LibraryImport("libc", EntryPoint = "prctl")]
    private static partial int SetProcess(int option, nuint value);

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static unsafe partial int GetTime(int clock, long* time);

    [LibraryImport("libc", EntryPoint = "setpriority")]
    private static partial int SetPriority(int which, int who, int priority);
}
