namespace VQ.TCP;

/// <summary>Writes texts of the connection to the log, at most one a frame. Any thread may add.</summary>
public partial class SocketLog : ScriptComponent
{
    private readonly Queue<string> _LogQueue = new();

    [PerHost]
    public static bool Enable { get; set; } = true;

    public void AddLog(string text)
    {
        if (!Enable)
            return;
        lock (_LogQueue)
            _LogQueue.Enqueue(text);
    }

    protected override void EachFrame()
    {
        if (!Enable)
            return;
        string? text;
        lock (_LogQueue)
            _LogQueue.TryDequeue(out text);
        if (text is not null)
            DebugLog.Error("[ SocketLog ]: " + text);
    }
}
