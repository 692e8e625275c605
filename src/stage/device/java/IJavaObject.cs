namespace Stage;

/// <summary>A handle of a Java object; disposing releases it.</summary>
public interface IJavaObject : IDisposable
{
    void Call(string method, params object?[] arguments);
    T Call<T>(string method, params object?[] arguments);
}
