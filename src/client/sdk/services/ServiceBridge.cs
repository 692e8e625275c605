namespace VQ.SDK;

/// <summary>
/// The base class of the bridges to service SDKs. Each operation writes a line to the SDK log and then calls Java. A
/// bridge without a Java class only logs and returns default values.
/// </summary>
public abstract class ServiceBridge
{
    private protected virtual JavaService? Java => null;

    /// <summary>The prefix of the operations' method names in Java.</summary>
    private protected virtual string JavaPrefix => "";

    private protected void Log(string text) => SDKLogger.Info(this, text);

    private protected void Run(string operation, params object?[] arguments)
    {
        Log(Describe(operation, arguments));
        Send(operation, arguments);
    }

    private protected T Ask<T>(string operation, T neutral, params object?[] arguments)
    {
        Log(Describe(operation, arguments));
        return Fetch(operation, neutral, arguments);
    }

    private protected void Send(string operation, params object?[] arguments) =>
        Java?.Call(JavaPrefix + operation, arguments);

    private protected T Fetch<T>(string operation, T neutral, params object?[] arguments) =>
        Java is null ? neutral : Java.Call<T>(JavaPrefix + operation, arguments);

    private static string Describe(string operation, object?[] arguments) =>
        arguments.Length == 0 ? operation : $"{operation} => {string.Join(", ", arguments)}";
}
