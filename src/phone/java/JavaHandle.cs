using Stage;

namespace Phone;

/// <summary>The client's handle to a Java class or object. Disposing releases it.</summary>
internal sealed class JavaHandle : IJavaClass, IJavaObject
{
    private readonly PhoneWorld world;
    private readonly JavaClass target;
    private bool released;

    public JavaHandle(PhoneWorld world, JavaClass target)
    {
        (this.world, this.target) = (world, target);
        world.CountHandles(1);
    }

    public void CallStatic(string method, params object?[] arguments) => Ask(method, true, arguments, null);

    public T CallStatic<T>(string method, params object?[] arguments) => Ask<T>(method, true, arguments);

    public void Call(string method, params object?[] arguments) => Ask(method, false, arguments, null);

    public T Call<T>(string method, params object?[] arguments) => Ask<T>(method, false, arguments);

    public IJavaObject GetStatic(string field)
    {
        ObjectDisposedException.ThrowIf(released, this);
        return new JavaHandle(world, target.Field(field));
    }

    public void Dispose()
    {
        if (!Interlocked.Exchange(ref released, true))
            world.CountHandles(-1);
    }

    /// <summary>The result's type is checked, because the answers file can supply any type.</summary>
    private T Ask<T>(string method, bool isStatic, object?[] arguments) =>
        Ask(method, isStatic, arguments, typeof(T)) switch
        {
            JavaClass made => (T)(object)new JavaHandle(world, made),
            T fitting => fitting,
            null when typeof(T) == typeof(string) => default!,
            var other => throw new JavaError($"ClassCastException: {method} gave {other?.GetType().Name ?? "null"}"),
        };

    private object? Ask(string method, bool isStatic, object?[] arguments, Type? result)
    {
        ObjectDisposedException.ThrowIf(released, this);
        return world.Call(target, method, isStatic, arguments, result);
    }
}
