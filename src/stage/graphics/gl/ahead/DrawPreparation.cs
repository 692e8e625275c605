using System.Collections.Concurrent;
using System.Diagnostics;

namespace Stage.Graphics.Gl;

/// <summary>
/// Prepares the draws of a recorded list, because drivers make machine code only at the first draw of each kind, which
/// can take half a second. Another process makes each draw once; what it shares with the game is the driver's cache on
/// disk. The main thread then repeats the draw, which loads the code, in the time that its frames leave over.
/// </summary>
internal sealed class DrawPreparation(GlDevice device, string content) : IDisposable
{
    /// <summary>Where frames leave no time over, one draw is loaded in so many frames.</summary>
    private const int FramesForOne = 4;

    private static readonly int MostAtOnce = Math.Clamp(Environment.ProcessorCount * 3 / 4, 1, 6);

    private sealed record Job(string Line, DrawKind Kind, Shader Shader)
    {
        public volatile bool IsTaken;
        public volatile bool IsDone;
    }

    private readonly Dictionary<(string Line, Shader.Compilation Of), Job> jobs = [];
    private readonly List<Job> urgent = [];
    private Task<List<(string Line, DrawKind? Kind)>>? reading;
    private readonly ConcurrentQueue<Job> waiting = new();
    private readonly ConcurrentQueue<Job> compiled = new();

    /// <summary>Serves the process that compiles.</summary>
    private Thread? thread;
    private EmptyDraws? draws;
    private int framesWithout;

    /// <summary>The driver has compiled a draw and keeps its machine code.</summary>
    private volatile bool compiles;
    private volatile bool ends;

    private bool IsCompiling => thread is { IsAlive: true };

    /// <summary>
    /// True while the driver compiles listed draws. It stays false if its cache has them all, as in a second session.
    /// </summary>
    public bool IsBusy => compiles && (IsCompiling || !compiled.IsEmpty);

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
                jobs[(line, shader.Compiled)] = job = new(line, kind, shader);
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
        if (!IsCompiling && !waiting.IsEmpty && !ends)
        {
            thread = new(Work) { IsBackground = true, Name = "Draws" };
            thread.Start();
        }
        if (compiled.IsEmpty)
        {
            if (!IsCompiling)
                draws = null;
            return;
        }
        draws ??= new(device);
        long began = Stopwatch.GetTimestamp();
        bool isDue = ++framesWithout >= FramesForOne;
        while (isDue || Stopwatch.GetElapsedTime(began).TotalSeconds + DrawCompiler.Loading / 3 < seconds)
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

    /// <summary>
    /// Has a process compile what is waiting. If it crashes, the draws under way are left to the frames that need them, and
    /// another process goes on with the rest.
    /// </summary>
    private void Work()
    {
        BackgroundThread.LowerPriority();
        while (!ends && !waiting.IsEmpty)
            WorkWithOneProcess();
    }

    private void WorkWithOneProcess()
    {
        Dictionary<int, Job> sent = [];
        int lastId = 0;
        try
        {
            using CompilerProcess process = new(content);
            while (!ends)
            {
                // One draw at a time is enough to find out whether the cache has everything.
                while (sent.Count < (compiles ? MostAtOnce : 1) && waiting.TryDequeue(out Job? job))
                {
                    job.IsTaken = true;
                    sent[++lastId] = job;
                    process.Send(lastId, job.Line, job.Shader.Text!);
                }
                if (sent.Count == 0)
                    return;
                var (id, result) = process.Receive();
                if (!sent.Remove(id, out Job? answered))
                    throw new IOException("The driver has written into the answers.");
                Take(answered, result);
            }
        }
        catch (IOException)
        {
            if (lastId == sent.Count)
                GiveUp("The process that compiles them ends before its first answer.");
        }
        foreach (Job job in sent.Values)
            job.IsDone = true;
    }

    private void Take(Job job, CompiledDraw result)
    {
        compiles |= result == CompiledDraw.Compiled;
        if (result == CompiledDraw.Forgotten)
            GiveUp("The driver does not keep its machine code."); // the main thread would only compile the draw again
        else if (result == CompiledDraw.Impossible)
            job.IsDone = true;
        else
            compiled.Enqueue(job);
    }

    /// <summary>Ends the preparation for good, because a later list would only waste time too.</summary>
    private void GiveUp(string reason)
    {
        if (ends)
            return;
        ends = true;
        DebugLog.Info($"The game's draws cannot be prepared: {reason}");
    }

    /// <summary>The process ends after its next answer, or with the game.</summary>
    public void Dispose() => ends = true;
}
