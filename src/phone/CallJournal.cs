namespace Phone;

/// <summary>
/// A thread-safe record of the client's Java calls. They contain logins and payments, so they are written to a file
/// only if a developer names one, and only its owner can read it.
/// </summary>
internal sealed class CallJournal
{
    /// <summary>The journal is bounded because scripts poll some methods every frame.</summary>
    private const int MaxCalls = 10_000;

    private readonly Queue<JavaCall> calls = [];
    private readonly string? file;
    private int count;

    public CallJournal(string? file)
    {
        this.file = file;
        if (file is not null)
            Begin(file);
    }

    public JavaCall[] Latest()
    {
        lock (calls)
            return [.. calls];
    }

    public void Add(string javaClass, string method, bool isStatic, object?[] arguments)
    {
        lock (calls)
        {
            JavaCall call = new(
                ++count,
                javaClass,
                method,
                isStatic,
                [.. arguments],
                Environment.CurrentManagedThreadId
            );
            calls.Enqueue(call);
            if (calls.Count > MaxCalls)
                calls.Dequeue();
            if (file is not null)
                Stage.DebugLog.Guard(() => File.AppendAllText(file, Line(call)));
        }
    }

    private static void Begin(string file)
    {
        FileStreamOptions options = new() { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        File.Open(file, options).Dispose();
    }

    private static string Line(JavaCall call) =>
        $"{call.Number}\tthread {call.Thread}\t{(call.IsStatic ? "static" : "instance")}\t{call.ToEscapedString()}\n";
}
