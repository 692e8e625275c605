namespace VQ.SDK;

/// <summary>The static methods of one Java class, which is looked up at the first call.</summary>
internal sealed class JavaService(string name)
{
    private readonly HostOwned<IJavaClass> mClass = new(() => JavaBridge.FindClass(name));

    public void Call(string method, params object?[] arguments) => mClass.Value.CallStatic(method, arguments);
    public T Call<T>(string method, params object?[] arguments) => mClass.Value.CallStatic<T>(method, arguments);
}
