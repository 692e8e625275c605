using System.Globalization;
using System.Text;

namespace VQEngine.Logger;

/// <summary>
/// Copies the engine log into one text file per day. A background thread writes it, so logging never waits for the
/// disk. An error that comes again within seconds is not written in full again: the next few times are one line each,
/// in their place, and after that it is only counted.
/// </summary>
public sealed class VQ_LogFile : VQ_SingletonSceneObject<VQ_LogFile>
{
    private const int RetryMilliseconds = 60_000;
    private const int StopMilliseconds = 1000;
    private const int DaysKept = 7;
    private const int CountMilliseconds = 10_000;

    /// <summary>How many repeats of an error get a line of their own before they are only counted.</summary>
    private const int RepeatsShown = 5;
    private static readonly string Rule = new('-', 41);
    private static readonly string Header = "=|" + new string('=', 50) + "> ";

    private sealed class LogData : IResetable
    {
        public string Condition = "";
        public string Stacktrace = "";
        public LogKind Type = LogKind.Log;

        /// <summary>
        /// Entries are redacted because scripts print the SDK's responses and quote them in errors, and the file is
        /// kept for days.
        /// </summary>
        public string Entry =>
            IsError
                ? $"{Rule}\n{Secrets.HideIn(Condition)}\n{Secrets.HideIn(Stacktrace)}\n{Rule}\n"
                : Secrets.HideIn(Condition) + "\n";

        public bool IsError => Type is LogKind.Error or LogKind.Exception;

        public void New() { }

        public void Reset()
        {
            Condition = "";
            Stacktrace = "";
            Type = LogKind.Log;
        }
    }

    private readonly VQ_ObjectPool<LogData> _LogDataPool = new();
    private readonly object _LogLock = new();
    private Queue<LogData> _LogDataWritingQueue = new();
    private Queue<LogData> _LogDataWaitingQueue = new();

    /// <summary>The repeats of each error that was written in the last seconds, by its entry.</summary>
    private readonly Dictionary<string, int> repeats = [];
    private long countAt;
    private FileStream? _OutputStream;
    private Thread? _LogThread;
    private int _LastDay = -1;
    private long _RetryAt = long.MinValue;
    private string _RootPath = "";
    private bool isQuitting;
    private volatile bool mustReopen;

    /// <summary>The writer runs while this is set.</summary>
    public bool IsRunThread { get; set; }

    /// <summary>
    /// Starts logging under this folder and deletes its log files older than seven days. Later calls do not change the
    /// folder.
    /// </summary>
    public void Save(string rootPath)
    {
        try
        {
            if (_RootPath.Length == 0)
                _RootPath = rootPath;
            DebugLog.Received -= Receive;
            DebugLog.Received += Receive;
            DebugLog.Guard(DeleteExpired);
            StartWriter();
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
        }
    }

    /// <summary>Writes the next entry to a newly opened file. Call it after deleting the log's folder.</summary>
    public void Reopen() => mustReopen = true;

    public static string FileNameOf(DateTime day) => $"{day.Year}_{day.Month}_{day.Day}.log";

    /// <summary>Returns the newest log file, or "" if there is none.</summary>
    public string GetLastLogFileName()
    {
        try
        {
            return Files().OrderBy(file => DateOf(file) ?? DateTime.MinValue).LastOrDefault("");
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
            return "";
        }
    }

    private string[] Files()
    {
        if (!Directory.Exists(_RootPath))
            return [];
        string[] files = Directory.GetFiles(_RootPath, "*.log", SearchOption.AllDirectories);
        Array.Sort(files, StringComparer.Ordinal);
        return files;
    }

    /// <summary>
    /// Parses the date from a file name of the form "year_month_day…". Returns null if it is not a valid date.
    /// </summary>
    private static DateTime? DateOf(string file)
    {
        string[] parts = Path.GetFileNameWithoutExtension(file).Split('_');
        string date = string.Join('_', parts.Take(3));
        return DateTime.TryParseExact(
            date,
            "yyyy_M_d",
            CultureInfo.InvariantCulture,
            DateTimeStyles.None,
            out DateTime day
        )
            ? day
            : null;
    }

    private void DeleteExpired()
    {
        foreach (string file in Files())
            DebugLog.Guard(() => DeleteIfExpired(file));
    }

    private static void DeleteIfExpired(string file)
    {
        DateTime? day = DateOf(file);
        if (day is null && Path.GetFileName(file).Count('_') >= 2)
            DebugLog.Warn("No date in the name of log file " + file);
        if (day is null || DateTime.Now - day <= TimeSpan.FromDays(DaysKept))
            return;
        File.Delete(file);
        DebugLog.Info("Delete log file " + file);
    }

    private void StartWriter()
    {
        if (_LogThread is not null)
            return;
        IsRunThread = true;
        _LogThread = new Thread(WriteLoop) { Name = "VQ_LogOutput", IsBackground = true };
        _LogThread.Start();
    }

    private void Receive(string condition, string stacktrace, LogKind type)
    {
        lock (_LogLock)
        {
            LogData data = _LogDataPool.NewThreadSafe();
            data.Condition = condition;
            data.Stacktrace = stacktrace;
            data.Type = type;
            _LogDataWaitingQueue.Enqueue(data);
            Monitor.PulseAll(_LogLock);
        }
    }

    private void WriteLoop()
    {
        bool more;
        do
        {
            OpenToday();
            lock (_LogLock)
            {
                while (IsRunThread && _LogDataWaitingQueue.Count == 0 && Monitor.Wait(_LogLock, UntilCount)) { }
                more = IsRunThread;
                (_LogDataWaitingQueue, _LogDataWritingQueue) = (_LogDataWritingQueue, _LogDataWaitingQueue);
            }
            if (mustReopen)
            {
                mustReopen = false;
                CloseFile();
            }
            if (_OutputStream is null)
                OpenToday();
            while (_LogDataWritingQueue.TryDequeue(out LogData? data))
            {
                Write(data);
                _LogDataPool.RecycleThreadSafe(data);
            }
            if (UntilCount == 0)
                WriteCounts();
        } while (more);
        CloseFile();
    }

    /// <summary>Milliseconds until the repeats are due to be counted, or -1 if there are no recent errors.</summary>
    private int UntilCount => repeats.Count == 0 ? -1 : (int)Math.Max(0, countAt - Environment.TickCount64);

    private void Write(LogData data)
    {
        string entry = data.Entry;
        if (!data.IsError)
        {
            Write(entry);
            return;
        }
        if (repeats.Count == 0)
            countAt = Environment.TickCount64 + CountMilliseconds;
        if (repeats.TryAdd(entry, 0))
            Write(entry);
        else if (++repeats[entry] <= RepeatsShown)
            Write($"(again) {Heading(entry)}\n");
    }

    /// <summary>The first line of an error's text.</summary>
    private static string Heading(string entry) => entry.Split('\n', 3)[1];

    /// <summary>
    /// Writes how often errors came again without a line of their own. Those that did not come again are forgotten, so
    /// that they will be written in full.
    /// </summary>
    private void WriteCounts()
    {
        foreach (var (entry, count) in repeats.ToArray())
        {
            if (count > RepeatsShown)
                Write($"({count - RepeatsShown} more times) {Heading(entry)}\n");
            if (count == 0)
                repeats.Remove(entry);
            else
                repeats[entry] = 0;
        }
        countAt = Environment.TickCount64 + CountMilliseconds;
    }

    /// <summary>The next file gets every error in full again.</summary>
    private void CloseFile()
    {
        WriteCounts();
        repeats.Clear();
        _OutputStream?.Dispose();
        _OutputStream = null;
    }

    /// <summary>Each entry is one unbuffered write, so that a killed process leaves only complete lines.</summary>
    private void Write(string text)
    {
        try
        {
            _OutputStream?.Write(Encoding.UTF8.GetBytes(text));
        }
        catch (IOException) { } // reporting it would write again
    }

    /// <summary>
    /// Switches files when the date changes. A failure to open is reported once and retried after a pause, because the
    /// report is itself a log entry that would trigger another attempt at once.
    /// </summary>
    private void OpenToday()
    {
        DateTime now = DateTime.Now;
        if ((_OutputStream is not null && _LastDay == now.Day) || Environment.TickCount64 < _RetryAt)
            return;
        try
        {
            CloseFile();
            Directory.CreateDirectory(_RootPath);
            FileStream file = new(
                $"{_RootPath}/{FileNameOf(now)}",
                FileMode.Append,
                FileAccess.Write,
                FileShare.ReadWrite | FileShare.Delete,
                0
            );
            if (file.Position == 0)
                file.Write(Encoding.UTF8.Preamble);
            _OutputStream = file;
            _LastDay = now.Day;
            Write(Header + now.ToString("MM/dd/yyyy HH:mm:ss", CultureInfo.InvariantCulture) + "\n");
        }
        catch (Exception error)
        {
            _RetryAt = Environment.TickCount64 + RetryMilliseconds;
            DebugLog.Exception(error);
        }
    }

    // Other components still log while the program quits, so the file is closed only after the host has ended.
    protected override void WhenQuitting()
    {
        isQuitting = true;
        StageHost.HostEnded += Stop;
    }

    protected override void WhenDestroyed()
    {
        if (!isQuitting)
            Stop();
    }

    /// <summary>Waits a short time for the writer to flush the queued entries.</summary>
    private void Stop()
    {
        StageHost.HostEnded -= Stop;
        DebugLog.Received -= Receive;
        lock (_LogLock)
        {
            IsRunThread = false;
            Monitor.PulseAll(_LogLock);
        }
        _LogThread?.Join(StopMilliseconds);
    }
}
