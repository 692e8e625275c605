using Stage;

namespace Phone;

/// <summary>One call from the client, with its arguments as they were typed.</summary>
public sealed record JavaCall(int Number, string Class, string Method, bool IsStatic, object?[] Arguments, int Thread)
{
    public override string ToString() => $"{Class[(Class.LastIndexOf('.') + 1)..]}.{Method}({string.Join(", ", Arguments.Select(a => a is string s ? $"\"{s}\"" : a?.ToString() ?? "null"))})";
}

/// <summary>The phone's Java SDKs, as far as the client can tell. They answer at once or by message, and every call is kept in memory.</summary>
public sealed class PhoneWorld : IJavaWorld
{
    private readonly Dictionary<string, JavaClass> classes;
    private readonly ScriptedAnswers answers;
    private readonly List<JavaCall> journal = [];
    private int liveHandles;

    /// <param name="answersFile">Answers that replace the phone's own; it may be missing.</param>
    public PhoneWorld(string? answersFile = null)
    {
        answers = new ScriptedAnswers(answersFile);
        classes = new JavaClass[]
        {
            MainSdk.Make(this), MainSdk.MakeActivityHolder(), Services.Voice(this), Services.CustomerService(), Services.Share(this), Services.Native(),
            Services.Overseas(this), Services.Ads(this), Services.Wallet(this), Services.Regional(),
        }.ToDictionary(c => c.Name);
    }

    public JavaCall[] Journal { get { lock (journal) return [.. journal]; } }

    /// <summary>Class and object handles that the client has not released.</summary>
    public int LiveHandles => Volatile.Read(ref liveHandles);

    /// <summary>Reminders that the phone would show, by their id.</summary>
    public SortedDictionary<long, Notification> Notifications { get; } = [];

    public IJavaClass FindClass(string name) => new Handle(this, classes.GetValueOrDefault(name) ?? throw new JavaError($"ClassNotFoundException: {name}"), true);

    /// <summary>Sends a message now, or after some milliseconds of the host's clock.</summary>
    internal static void Send(string to, string method, string text, int delay = 0)
    {
        if (delay <= 0) { JavaBridge.SendMessage(to, method, text); return; }
        StageHost host = StageHost.Current;
        double due = host.Clock.SinceStart + delay / 1000.0;
        host.FrameEnded += Wait;

        void Wait()
        {
            if (host.Clock.SinceStart < due) return;
            host.FrameEnded -= Wait;
            JavaBridge.SendMessage(to, method, text);
        }
    }

    /// <summary>What a class does of itself, unless the answers file says otherwise.</summary>
    internal void Answer(JavaClass from, string call, string method, string text = "")
    {
        if (answers.For(from.Name, call)?.Messages is null) Send(from.Listener, method, text);
    }

    private object? Call(JavaClass target, string method, bool isStatic, object?[] arguments, Type? result)
    {
        lock (journal) journal.Add(new(journal.Count + 1, target.Name, method, isStatic, [.. arguments], Environment.CurrentManagedThreadId));
        var scripted = answers.For(target.Name, method);
        if (scripted?.Error is { } error) throw new JavaError(error);
        object? answer = target.Call(method, arguments, result);
        if (scripted is { HasResult: true }) answer = scripted.Result;
        foreach (var message in scripted?.Messages ?? []) Send(message.To ?? target.Listener, message.Method, message.Text, message.Delay);
        return answer;
    }

    private sealed class Handle : IJavaClass, IJavaObject
    {
        private readonly PhoneWorld world;
        private readonly JavaClass target;
        private readonly bool isClass;
        private bool released;

        public Handle(PhoneWorld world, JavaClass target, bool isClass)
        {
            (this.world, this.target, this.isClass) = (world, target, isClass);
            Interlocked.Increment(ref world.liveHandles);
        }

        public void CallStatic(string method, params object?[] arguments) => Call(method, arguments);
        public T CallStatic<T>(string method, params object?[] arguments) => Call<T>(method, arguments);
        public void Call(string method, params object?[] arguments) => Ask(method, arguments, null);

        public T Call<T>(string method, params object?[] arguments) =>
            Ask(method, arguments, typeof(T)) switch
            {
                JavaClass made => (T)(object)new Handle(world, made, false),
                T fitting => fitting,
                null when typeof(T) == typeof(string) => default!,
                var other => throw new JavaError($"ClassCastException: {method} gave {other ?? "null"}"),
            };

        public IJavaObject GetStatic(string field) => new Handle(world, target.Static(field), false);

        private object? Ask(string method, object?[] arguments, Type? result)
        {
            ObjectDisposedException.ThrowIf(released, this);
            return world.Call(target, method, isClass, arguments, result);
        }

        public void Dispose()
        {
            if (released) return;
            released = true;
            Interlocked.Decrement(ref world.liveHandles);
        }
    }
}

/// <summary>A reminder as the client asked for it.</summary>
public sealed record Notification(long Id, string? Title, string? Content, string? SubContent, long DelaySeconds);
