namespace Stage;

/// <summary>The phone's Java side. Calls run at once on the calling thread; a missing class or method, or arguments of the wrong
/// types, is an error of that very call. Integers, longs, booleans and texts keep their types.</summary>
public interface IJavaWorld
{
    IJavaClass FindClass(string name);
}

public interface IJavaClass : IDisposable
{
    void CallStatic(string method, params object?[] arguments);
    T CallStatic<T>(string method, params object?[] arguments);
    IJavaObject GetStatic(string field);
}

public interface IJavaObject : IDisposable
{
    void Call(string method, params object?[] arguments);
    T Call<T>(string method, params object?[] arguments);
}

/// <summary>Where the client finds the Java side, and how the Java side answers.</summary>
public static class JavaBridge
{
    /// <summary>The class whose static field "currentActivity" holds the running activity.</summary>
    public const string ActivityHolder = "stage.phone.ActivityHolder";

    /// <summary>Set by the program before the client starts; it ends with the host.</summary>
    public static IJavaWorld? World { get; set; }

    static JavaBridge() => StageHost.HostEnded += () => World = null;

    public static IJavaClass FindClass(string name) => (World ?? throw new InvalidOperationException("There is no Java side.")).FindClass(name);

    /// <summary>From any thread: in the next frame the object of that exact name hears the message, in the order they were sent.</summary>
    public static void SendMessage(string objectName, string method, string text) => StageHost.Current.Queue.Post(() =>
    {
        SceneObject? target = SceneObject.Find(objectName);
        if (target != null) target.SendMessage(method, text);
        else DebugLog.Warn($"No object {objectName} for the message {method}.");
    });
}
