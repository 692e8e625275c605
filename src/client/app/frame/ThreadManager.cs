/*
 * AddEvent wraps each job in a closure and puts it on a blocking queue, which one background
 * thread empties in order. Run carries a job out there and turns its outcome, exceptions included,
 * into the final notice, while Fetch and Copy send progress notices along the way. Notices are
 * posted to the host's queue, so callbacks do not run on the worker. A job stops through a token
 * that joins the caller's cancellation with the manager's destruction.
 */
using System.Collections.Concurrent;
using VQ.IO;
using VQ.Net.HTTP;

namespace AppFrame;

/// <summary>
/// Downloads and extracts files one after the other, on a thread that starts with the first job. Each job ends with
/// exactly one notice: its own key, <see cref="Failed"/> or <see cref="Cancelled"/>. Destroying the manager cancels
/// its jobs.
/// </summary>
public class ThreadManager : Manager
{
    public const string Download = "UpdateDownload";
    public const string Extract = "UpdateExtract";
    public const string Progress = "UpdateProgress";
    public const string Failed = "UpdateDownloadError";
    public const string Cancelled = "UPDATE_DOWNLOAD_CANCELLED";

    private const int DefaultTimeoutSeconds = 10;
    private const int BlockSize = 65536;

    private readonly CancellationTokenSource destroyed = new();
    private BlockingCollection<Action>? jobs;

    /// <summary>
    /// The setting is looked up under the configured network model. A missing value, 0, -5 or 70000
    /// all give 10 seconds; the ushort limit also keeps the later multiplication by 1000 within an
    /// int.
    /// </summary>
    private static int TimeoutSeconds
    {
        get
        {
            VQ_Config config = VQ_Config.GetInstance();
            string? text = config.GetValue($"{config.GetValue("Engine@NetworkModel")}@HttpTimeout");
            return ushort.TryParse(text, out ushort seconds) && seconds > 0 ? seconds : DefaultTimeoutSeconds;
        }
    }

    /// <summary>Queues a job. Call it on the main thread, where the notices arrive too.</summary>
    public void AddEvent(ThreadEvent job, Action<ThreadNotice> callback, CancellationToken cancel = default)
    {
        StageHost host = StageHost.Current;
        // A destroyed component compares equal to null. Its queue may already be closed to
        // additions, so the job is answered here instead.
        if (this == null)
        {
            Tell(new(Cancelled, job.Target));
            return;
        }
        int timeout = TimeoutSeconds;
        // Begun when the job is queued and disposed only after its last notice is posted, so
        // waiting jobs count as work too.
        IDisposable work = host.Work.Begin();
        (jobs ??= StartWorker()).Add(() =>
        {
            using (work)
            using (var stop = CancellationTokenSource.CreateLinkedTokenSource(cancel, destroyed.Token))
                Tell(Run(job, timeout, bytes => Tell(new(Progress, job.Target, bytes)), stop.Token));
        });

        void Tell(ThreadNotice notice) => host.Queue.Post(() => callback(notice));
    }

    protected override void WhenDestroyed()
    {
        // Jobs still queued are drained, not dropped: each finds the token cancelled and reports
        // that, after which the worker's loop ends.
        destroyed.Cancel();
        jobs?.CompleteAdding();
    }

    private static BlockingCollection<Action> StartWorker()
    {
        BlockingCollection<Action> queue = [];
        new Thread(() =>
        {
            foreach (Action job in queue.GetConsumingEnumerable())
                job();
        })
        {
            Name = nameof(ThreadManager),
            IsBackground = true,
        }.Start();
        return queue;
    }

    private static ThreadNotice Run(ThreadEvent job, int timeout, Action<long> progress, CancellationToken stop)
    {
        try
        {
            stop.ThrowIfCancellationRequested();
            string? path = FileAddress.Within(job.Root, job.Target);
            // An empty target resolves to the root itself, which is refused like a path outside
            // it.
            if (path is null || path == FileAddress.Within(job.Root, ""))
                return new(Failed, $"\"{job.Target}\" names nothing below {job.Root}.");
            if (job.Key == Download)
                Fetch(job.Source, path, timeout, progress, stop);
            else if (job.Key == Extract)
                VQ_Zip.UnZip(job.Source, path, null, null);
            else
                return new(Failed, $"There is no job \"{job.Key}\".");
            return new(job.Key, job.Target);
        }
        catch (Exception error)
        {
            // A read that times out also throws a cancellation exception, but leaves this token
            // untouched and so counts as a failure.
            return stop.IsCancellationRequested ? new(Cancelled, job.Target) : new(Failed, error.Message);
        }
    }

    /// <summary>The file appears only once it is complete.</summary>
    /// <param name="timeout">Seconds, for the answer and for each read.</param>
    private static void Fetch(string url, string path, int timeout, Action<long> progress, CancellationToken stop)
    {
        if (!VQ_WebClient.IsUrlAlive(url, timeout))
            throw new IOException($"{url} is not available.");
        using VQ_WebClient client = new(timeout * 1000);
        using Stream body = client.OpenRead(url);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        string partial = path + ".part";
        try
        {
            using (FileStream file = File.Create(partial))
                Copy(body, file, timeout, progress, stop);
            File.Move(partial, path, true);
        }
        finally
        {
            // After a successful move there is nothing left to delete, and File.Delete ignores a
            // missing file.
            File.Delete(partial);
        }
    }

    private static void Copy(Stream body, FileStream file, int timeout, Action<long> progress, CancellationToken stop)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(stop);
        byte[] block = new byte[BlockSize];
        while (true)
        {
            // Each pass restarts the countdown, so a long download succeeds as long as no single
            // read stalls.
            limit.CancelAfter(TimeSpan.FromSeconds(timeout));
            int read = body.ReadAsync(block, 0, block.Length, limit.Token).GetAwaiter().GetResult();
            if (read == 0)
                return;
            file.Write(block, 0, read);
            progress(file.Position);
        }
    }
}
