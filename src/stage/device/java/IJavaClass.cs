namespace Stage;

/// <summary>
/// A handle of a Java class; disposing releases it. A result is an int, a text, a bool or an <see cref="IJavaObject"/>.
/// </summary>
public interface IJavaClass : IDisposable
{
    void CallStatic(string method, params object?[] arguments);
    T CallStatic<T>(string method, params object?[] arguments);
    IJavaObject GetStatic(string field);
}
