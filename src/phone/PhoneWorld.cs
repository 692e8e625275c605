using Stage;

namespace Phone;

/// <summary>
/// Simulates the phone's Java SDKs. They answer by return value or by message, and every call is recorded in a journal.
/// </summary>
public sealed class PhoneWorld : IJavaWorld
{
    private readonly VoiceSdk voice = new();
    private readonly OverseasSdk overseas = new();
    private readonly Dictionary<string, JavaClass> classes;
    private readonly ScriptedAnswers answers;
    private readonly CallJournal journal;
    private int liveHandles;

    /// <param name="answersFile">
    /// Overrides the phone's responses. A malformed file throws an <see cref="InvalidDataException"/>.
    /// </param>
    /// <param name="journalFile">Gets a line for every call.</param>
    public PhoneWorld(string? answersFile = null, string? journalFile = null)
    {
        JavaClass[] all =
        [
            new MainSdk(),
            new ActivityHolder(),
            voice,
            new HelpSdk(),
            new ShareSdk(),
            new DeviceSdk(),
            overseas,
            new AdsSdk(),
            new WalletSdk(),
            new RegionalSdk(),
        ];
        classes = all.ToDictionary(known => known.Name);
        answers = new ScriptedAnswers(answersFile, all.SelectMany(known => known.MethodNames));
        journal = new CallJournal(journalFile);
    }

    /// <summary>The latest ten thousand calls, oldest first.</summary>
    public JavaCall[] Journal => journal.Latest();

    /// <summary>Class and object handles that the client has not released.</summary>
    public int LiveHandles => Volatile.Read(ref liveHandles);

    /// <summary>The scheduled local notifications, by ID.</summary>
    public IReadOnlyDictionary<long, Notification> Notifications => overseas.Scheduled;

    /// <summary>
    /// The voice volumes and switches that were set, by what follows "Set" or "Enable" in their method's name.
    /// </summary>
    public IReadOnlyDictionary<string, object> VoiceSettings => voice.Settings;

    public IJavaClass FindClass(string name) =>
        new JavaHandle(this, classes.GetValueOrDefault(name) ?? throw new JavaError($"ClassNotFoundException: {name}"));

    internal void CountHandles(int change) => Interlocked.Add(ref liveHandles, change);

    internal object? Call(JavaClass target, string method, bool isStatic, object?[] arguments, Type? result)
    {
        journal.Add(target.Name, method, isStatic, arguments);
        JavaMethod found = target.Method(method, arguments, result);
        ScriptedAnswers.Answer? scripted = answers.For(target.Name, method);
        if (scripted?.Error is { } error)
            throw new JavaError(error);

        Invocation call = new(arguments);
        object? own = found.Body(call);
        foreach (Message message in scripted?.Messages ?? call.Replies)
            Send(message.To ?? target.Listener, message);
        return scripted is { HasResult: true } ? scripted.Result : own;
    }

    private static void Send(string to, Message message)
    {
        if (message.Delay <= 0)
        {
            JavaBridge.SendMessage(to, message.Method, message.Text);
            return;
        }
        StageHost host = StageHost.Current;
        double due = host.Clock.SinceStart + message.Delay / 1000.0;
        host.FrameEnded += SendWhenDue;

        void SendWhenDue()
        {
            if (host.Clock.SinceStart < due)
                return;
            host.FrameEnded -= SendWhenDue;
            JavaBridge.SendMessage(to, message.Method, message.Text);
        }
    }
}
