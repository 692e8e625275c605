namespace Stage;

/// <summary>The client's entry point for calling Java, and Java's for sending messages back.</summary>
public static partial class JavaBridge
{
    /// <summary>The class whose static field "currentActivity" holds the running activity.</summary>
    public const string ActivityHolder = "stage.phone.ActivityHolder";

    [PerProcess]
    private static volatile JavaMessages? messages;

    /// <summary>Set by the program before the client starts, and reset when the host ends.</summary>
    [PerHost]
    public static IJavaWorld? World
    {
        get;
        set
        {
            field = value;
            messages = value is null ? null : new JavaMessages(StageHost.Current);
        }
    }

    public static IJavaClass FindClass(string name) =>
        (World ?? throw new InvalidOperationException("There is no Java side.")).FindClass(name);

    /// <summary>
    /// Queues a message for the scene object with this exact name. Messages are delivered in order in the next frame,
    /// and dropped after the host has ended. A null text arrives as an empty one, since no receiver expects it.
    /// Thread-safe.
    /// </summary>
    public static void SendMessage(string objectName, string method, string? text) =>
        messages?.Send(objectName, method, text);
}
