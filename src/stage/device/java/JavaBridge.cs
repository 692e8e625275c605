namespace Stage;

/// <summary>Where the client finds the Java side, and how the Java side answers.</summary>
public static partial class JavaBridge
{
    /// <summary>The class whose static field "currentActivity" holds the running activity.</summary>
    public const string ActivityHolder = "stage.phone.ActivityHolder";

    [PerProcess]
    private static volatile JavaMessages? messages;

    /// <summary>Set by the program before the client starts; it ends with the host.</summary>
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
    /// From any thread: in the next frame the object of that exact name hears the message, in the order they were sent.
    /// What is sent after the host's end is dropped.
    /// </summary>
    public static void SendMessage(string objectName, string method, string? text) =>
        messages?.Send(objectName, method, text);
}
