using System.Collections.Concurrent;
using System.Diagnostics;

namespace Stage.Graphics.Gl;

/// <summary>
/// Prepares the draws of a recorded list, because drivers make machine code only at the first draw of each kind, which
/// can take half a second. Threads make each draw once in hidden contexts of their own; what they share with the game is
/// the driver's cache on disk. The main thread then repeats the draw, which loads the code, in the time that its frames
/// leave over.
/// </summary>
internal sealed class DrawPreparation(GlDevice device, HostOptions options, IDisplay window) : IDisposable
{
    /// <summary>The longest that a driver takes to load machine code from its cache, in seconds.</summary>
    private const double Loading = 0.025;

    /// <summary>Where frames leave no time over, one draw is loaded in so many frames.</summary>
    private const int FramesForOne = 4;

    /// <param name="Shader">The game's own. The threads draw with copies.</param>
    private sealed record Job(DrawKind Kind, Shader Shader)
    {
        public volatile bool IsTaken;
        public volatile bool IsDone;
    }

    private readonly Dictionary<(string Line, Shader.Compilation Of), Job> jobs = [];
    private readonly List<Job> urgent = [];
    private Task<List<(string Line, DrawKind? Kind)>>? reading;
    private readonly ConcurrentQueue<Job> waiting = new();
    private readonly ConcurrentQueue<Job> compiled = new();
    private readonly List<(Thread Thread, HiddenWindow Window)> threads = [];
    private EmptyDraws? draws;
    private int framesWithout;
    private int mostThreads = Math.Clamp(Environment.ProcessorCount * 3 / 4, 1, 6);

    /// <summary>The driver has compiled a draw and keeps its machine code.</summary>
    private volatile bool compiles;
    private volatile bool ends;

    /// <summary>
    /// True while the driver compiles listed draws. It stays false if its cache has them all, as in a second session.
    /// </summary>
    public bool IsBusy => compiles && (threads.Count > 0 || !compiled.IsEmpty);

    /// <summary>True as long as <see cref="IsBusy"/> is, and draws above the list's first empty line are not done.</summary>
    public bool IsUrgent => IsBusy && urgent.Exists(job => !job.IsDone);

    /// <summary>Prepares what the list has, unless that was done before, in place of what is still waiting.</summary>
    public void Replace(string list) =>
        reading = Task.Run(() => list.Split('\n').Select(line => (line, DrawKind.Parse(line))).ToList());

    /// <summary>Damaged lines, and those whose shader is not there, are skipped.</summary>
    private void Queue(List<(string Line, DrawKind? Kind)> kinds)
    {
        waiting.Clear();
        urgent.Clear();
        bool isUrgent = true;
        foreach (var (line, kind) in kinds)
        {
            isUrgent &= !string.IsNullOrWhiteSpace(line);
            Shader? shader = kind is null ? null : device.World.Shaders.Find(kind.Shader);
            if (kind is null || shader == null || shader.Text is null)
                continue;
            if (!jobs.TryGetValue((line, shader.Compiled), out Job? job))
                jobs[(line, shader.Compiled)] = job = new(kind, shader);
            if (isUrgent)
                urgent.Add(job);
            if (!job.IsTaken)
                waiting.Enqueue(job);
        }
    }

    /// <summary>Call this between frames on the main thread.</summary>
    /// <param name="seconds">The time until the next frame is due.</param>
    public void Run(double seconds)
    {
        if (reading is { IsCompleted: true })
        {
            Queue(reading.Result);
            reading = null;
        }
        ManageThreads();
        if (compiled.IsEmpty)
        {
            if (threads.Count == 0)
                draws = null;
            return;
        }
        draws ??= new(device);
        long began = Stopwatch.GetTimestamp();
        bool isDue = ++framesWithout >= FramesForOne;
        while (isDue || Stopwatch.GetElapsedTime(began).TotalSeconds + Loading / 3 < seconds)
        {
            if (!compiled.TryDequeue(out Job? job))
                return;
            if (job.Shader != null)
                DebugLog.Guard(() => draws.Draw(job.Kind, job.Shader));
            job.IsDone = true;
            isDue = false;
            framesWithout = 0;
        }
    }

    /// <summary>Windows and contexts are created and destroyed on the main thread only.</summary>
    private void ManageThreads()
    {
        foreach (var ended in threads.FindAll(held => !held.Thread.IsAlive))
        {
            ended.Window.Dispose();
            threads.Remove(ended);
        }
        // One thread is enough to find out whether the cache has everything.
        if (ends || waiting.IsEmpty || threads.Count >= (compiles ? mostThreads : 1))
            return;
        if (window.CreateHidden() is not { } own)
        {
            mostThreads = threads.Count;
            if (mostThreads == 0)
                GiveUp("The system allows no further window.");
            return;
        }
        Thread thread = new(() => Work(own)) { IsBackground = true, Name = "Draws" };
        threads.Add((thread, own));
        thread.Start();
    }

    private void Work(HiddenWindow own)
    {
        try
        {
            BackgroundThread.LowerPriority();
            own.MakeCurrent();
            using GraphicsWorld world = new(options, own) { Quality = device.World.Quality };
            Compile((GlDevice)world.Device);
        }
        catch (Exception error)
        {
            GiveUp(error.Message);
        }
        own.Release();
    }

    /// <summary>Ends the preparation for good, because a later list would only waste time too.</summary>
    private void GiveUp(string reason)
    {
        if (ends)
            return;
        ends = true;
        DebugLog.Info($"The game's draws cannot be prepared: {reason}");
    }

    private void Compile(GlDevice hidden)
    {
        EmptyDraws draws = new(hidden);
        Dictionary<Shader, Shader> copies = [];
        while (!ends && waiting.TryDequeue(out Job? job))
        {
            job.IsTaken = true;
            if (!copies.TryGetValue(job.Shader, out Shader? shader))
                copies[job.Shader] = shader = new(job.Shader.Text!.Copy());
            double Time() => TimeOf(job.Kind, shader, draws, hidden);
            double took = Time();
            if (took > Loading)
            {
                // A context's first draw takes longer, so half the time does not yet mean that the code was cached.
                if (!IsCached(() => Time() < Math.Max(Loading, took / 5)))
                {
                    GiveUp("The driver does not keep its machine code.");
                    return; // the main thread would only compile the draw again
                }
                compiles = true;
            }
            if (took > 0)
                compiled.Enqueue(job);
            else
                job.IsDone = true;
        }
    }

    /// <summary>The driver writes its cache a little later. One that never does gains nothing from all this.</summary>
    private bool IsCached(Func<bool> loadsQuickly)
    {
        for (int milliseconds = 10; milliseconds < 3000 && !ends; milliseconds *= 4)
        {
            Thread.Sleep(milliseconds);
            if (loadsQuickly())
                return true;
        }
        return false;
    }

    /// <summary>The processor time in seconds of a draw with a fresh program, or 0 if the draw is not possible.</summary>
    private static double TimeOf(DrawKind kind, Shader shader, EmptyDraws draws, GlDevice hidden)
    {
        shader.Compiled.OnGpu?.Dispose();
        double began = BackgroundThread.ProcessorSeconds;
        try
        {
            if (!draws.Draw(kind, shader))
                return 0;
        }
        catch (Exception error) when (error is ArgumentException or InvalidOperationException or InvalidCastException)
        {
            return 0; // the line is damaged
        }
        hidden.Api.Finish();
        return BackgroundThread.ProcessorSeconds - began;
    }

    /// <summary>Waits for the compilations under way, which a driver cannot break off.</summary>
    public void Dispose()
    {
        ends = true;
        foreach (var (thread, own) in threads)
        {
            thread.Join();
            own.Dispose();
        }
        threads.Clear();
    }
}
