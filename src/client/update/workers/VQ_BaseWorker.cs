namespace VQ.Manager;

/// <summary>
/// One phase of an update. Its coroutine runs on the download manager, ends once with a result, and then calls back.
/// The result stays readable until the worker starts again.
/// </summary>
public class VQ_BaseWorker
{
    public static readonly DateTime DateTimeZero = DateTime.UnixEpoch;

    /// <summary>In milliseconds: the start time while the worker runs, and afterwards the duration.</summary>
    protected long m_costMS;
    private volatile bool done;

    // Some workers end on another thread, so the result is written before this flag.
    public bool isDone
    {
        get => done;
        set => done = value;
    }
    public bool isSuccess { get; set; }
    public int error { get; set; }
    public string message { get; set; } = "";
    public long costMS => isDone ? m_costMS : GetNowMS() - m_costMS;

    public virtual string GetWorkerName() => GetType().Name;

    public void OnWorkerBegin()
    {
        DebugLog.Info($"{GetWorkerName()}.OnWorkerBegin =>\n");
        isDone = false;
        isSuccess = false;
        error = 0;
        message = "";
        m_costMS = GetNowMS();
    }

    public void OnWorkerEnd(bool isSuccess, int error, string message)
    {
        m_costMS = GetNowMS() - m_costMS;
        this.isSuccess = isSuccess;
        this.error = error;
        this.message = message;
        isDone = true;
        DebugLog.Info($"{GetWorkerName()}.OnWorkerEnd => {m_costMS / 1000f:0.000}s\n{message}\n");
    }

    public long GetNowMS() => (long)Math.Round((DateTime.UtcNow - DateTimeZero).TotalMilliseconds);
}
