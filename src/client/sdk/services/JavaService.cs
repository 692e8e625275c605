namespace VQ.SDK;

/// <summary>The static methods of one Java class, which is looked up at the first call.</summary>
internal sealed class JavaService(string name)
{
    private IJavaClass Class => field ??= JavaBridge.FindClass(name);

    public void Call(string method, params object?[] arguments) => Class.CallStatic(method, arguments);

    public T Call<T>(string method, params object?[] arguments) => Class.CallStatic<T>(method, arguments);
}
