/*
 * Buffers log calls as pooled records, so that any thread can log without touching the engine log
 * itself. Each public log method passes through Queue, which fills a record from the pool and
 * appends it. VQ_LogOutput takes records with Dequeue in the order they were added, writes them
 * and hands them back through Recycle. The pool and the queue have separate locks, and neither is
 * taken while the other is held.
 */
namespace VQ.Manager;

/// <summary>Takes log entries from worker threads; <see cref="VQ_LogOutput"/> writes them on the main thread.</summary>
public sealed class VQ_LogManager : VQ_Singleton<VQ_LogManager>
{
    /// <summary>
    /// Decides which fields of a LogInfo count: info for Info and Error, format and args for the
    /// two format types, e for Exception.
    /// </summary>
    public enum LogTypeE : byte
    {
        Info,
        InfoFormat,
        Error,
        ErrorFormat,
        Exception,
    }

    public sealed class LogInfo : IResetable
    {
        public string info = "";
        public string format = "";
        public LogTypeE type;
        public object?[]? args;
        public Exception? e;

        public void New() { }

        /// <summary>
        /// Dropping args and e matters, because a record waiting in the pool would otherwise keep
        /// those objects alive.
        /// </summary>
        public void Reset()
        {
            info = "";
            format = "";
            type = LogTypeE.Info;
            args = null;
            e = null;
        }
    }

    private readonly VQ_ObjectPool<LogInfo> _LogInfoPool = new();
    private readonly Queue<LogInfo> _LogInfoQueue = new();

    public void Info(string info) => Queue(LogTypeE.Info, info: info);

    /// <summary>
    /// The arguments are stored as they are and formatted when the entry is written, so an object
    /// changed in between is logged in its later state.
    /// </summary>
    public void InfoFormat(string format, params object?[] args) =>
        Queue(LogTypeE.InfoFormat, format: format, args: args);

    public void Error(string info) => Queue(LogTypeE.Error, info: info);

    public void ErrorFormat(string format, params object?[] args) =>
        Queue(LogTypeE.ErrorFormat, format: format, args: args);

    public void LogException(Exception e) => Queue(LogTypeE.Exception, e: e);

    private void Queue(LogTypeE type, string info = "", string format = "", object?[]? args = null, Exception? e = null)
    {
        LogInfo entry = _LogInfoPool.NewThreadSafe();
        entry.type = type;
        entry.info = info;
        entry.format = format;
        entry.args = args;
        entry.e = e;
        // The record is filled before this point, since the consumer may take it as soon as it is
        // queued.
        lock (_LogInfoQueue)
            _LogInfoQueue.Enqueue(entry);
    }

    /// <summary>
    /// Returns null at once if nothing is queued, which ends the consumer's loop for that frame.
    /// The caller owns the entry until it passes it to Recycle and must not use it afterwards.
    /// </summary>
    public LogInfo? Dequeue()
    {
        lock (_LogInfoQueue)
            return _LogInfoQueue.TryDequeue(out LogInfo? entry) ? entry : null;
    }

    internal void Recycle(LogInfo entry) => _LogInfoPool.RecycleThreadSafe(entry);
}
