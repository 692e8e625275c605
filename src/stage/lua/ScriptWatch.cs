using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using Stage;

namespace LuaRuntime;

/// <summary>
/// Names the place of a script that does not return, since an endless loop freezes the game. Compiled loops run no
/// debug hooks, so the place comes from LuaJIT's profiler, which rests until it is triggered here.
/// </summary>
internal sealed unsafe partial class ScriptWatch : IDisposable
{
    private const string Library = "libluajit-5.1.so.2";
    private const int ProfilerSignal = 27; // SIGPROF

    /// <summary>Follows single lines, and takes no sample of its own for more than a week.</summary>
    private const string Mode = "li1000000000";
    private const int MostFrames = 20;
    private const int SamplesPerWait = 50;

    [PerProcess]
    private static ScriptWatch? current;

    private readonly LuaState state;
    private readonly TimeSpan longest;
    private readonly ManualResetEventSlim ending = new();
    private readonly Thread thread;
    private volatile string? trace;

    public ScriptWatch(LuaState state, TimeSpan longest)
    {
        (this.state, this.longest) = (state, longest);
        current = this;
        StartProfiler(state.Handle, Mode, &Found, 0);
        thread = new Thread(Watch) { Name = nameof(ScriptWatch), IsBackground = true };
        thread.Start();
    }

    /// <summary>Call it on the scripts' thread, before the state closes.</summary>
    public void Dispose()
    {
        ending.Set();
        thread.Join(); // without the profiler, its signal would end the process
        StopProfiler(state.Handle);
        current = null;
        ending.Dispose();
    }

    private void Watch()
    {
        int samples = 0;
        int frame = 0;
        while (!ending.Wait(longest / SamplesPerWait))
        {
            if (trace is { } found)
            {
                trace = null;
                DebugLog.Error(
                    $"A script has not returned for {longest.TotalSeconds} seconds => stack traceback:\n{found}"
                );
            }
            // A script that is seen in many calls of one frame has returned in between.
            bool goesOn = state.IsCalling && state.FrameCount == frame;
            frame = state.FrameCount;
            samples = goesOn ? samples + 1 : 0;
            if (samples == SamplesPerWait)
                Raise(ProfilerSignal);
        }
    }

    /// <summary>Called by the profiler on the scripts' thread, which must not be held up.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Found(nint data, nint stack, int samples, int vmState)
    {
        byte* text = DumpStack(stack, "plZ\n", MostFrames, out nint length);
        string[] frames = Encoding.UTF8.GetString(text, (int)length).Split('\n');
        current?.trace = string.Join('\n', frames.Select(frame => $"\t{frame}: in function"));
    }

    [LibraryImport("libc", EntryPoint = "raise")]
    private static partial int Raise(int signal);

    [LibraryImport(Library, EntryPoint = "luaJIT_profile_start", StringMarshalling = StringMarshalling.Utf8)]
    private static partial void StartProfiler(
        nint state,
        string mode,
        delegate* unmanaged[Cdecl]<nint, nint, int, int, void> found,
        nint data
    );

    [LibraryImport(Library, EntryPoint = "luaJIT_profile_stop")]
    private static partial void StopProfiler(nint state);

    [LibraryImport(Library, EntryPoint = "luaJIT_profile_dumpstack", StringMarshalling = StringMarshalling.Utf8)]
    private static partial byte* DumpStack(nint state, string format, int depth, out nint length);
}
