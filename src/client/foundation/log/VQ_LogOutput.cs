namespace VQ.Manager;

/// <summary>Writes at most ten queued entries a frame into the engine log.</summary>
public sealed class VQ_LogOutput : VQ_SingletonSceneObject<VQ_LogOutput>
{
    private const int EntriesPerFrame = 10;

    /// <summary>Does nothing: callers only need to create the instance, which drains the queue.</summary>
    public void Run() { }

    protected override void EachFrame()
    {
        VQ_LogManager log = VQ_LogManager.GetInstance();
        for (int i = 0; i < EntriesPerFrame && log.Dequeue() is { } entry; i++)
        {
            try
            {
                Write(entry);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
            log.Recycle(entry);
        }
    }

    private static void Write(VQ_LogManager.LogInfo entry)
    {
        switch (entry.type)
        {
            case VQ_LogManager.LogTypeE.Info:
                DebugLog.Info(entry.info);
                break;
            case VQ_LogManager.LogTypeE.InfoFormat:
                DebugLog.Info(Fill(entry));
                break;
            case VQ_LogManager.LogTypeE.Error:
                DebugLog.Error(entry.info);
                break;
            case VQ_LogManager.LogTypeE.ErrorFormat:
                DebugLog.Error(Fill(entry));
                break;
            case VQ_LogManager.LogTypeE.Exception when entry.e is not null:
                DebugLog.Exception(entry.e);
                break;
        }
    }

    /// <summary>
    /// If the format does not match its arguments, it is logged unformatted, followed by the arguments.
    /// </summary>
    private static string Fill(VQ_LogManager.LogInfo entry)
    {
        object?[] args = entry.args ?? [];
        try
        {
            return string.Format(entry.format, args);
        }
        catch (FormatException)
        {
            return $"{entry.format} [{string.Join(", ", args)}]";
        }
    }
}
