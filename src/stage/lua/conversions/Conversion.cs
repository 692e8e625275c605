/*
 * Chooses and caches, for each C# type, the one object that moves values of that type between the
 * Lua stack and C#. Code that knows the type at compile time uses the static Of field, and code
 * that has only a Type calls Conversions.For and works through IConversion, which boxes values and
 * forwards to the typed side. Both ways end in Make, whose tests run from exact types to broad
 * families, so their order decides the result.
 */
using System.Collections.Concurrent;
using Stage;

namespace LuaRuntime;

/// <summary>Converts values of one type between Lua and C#. There is one instance for each type.</summary>
internal abstract class Conversion<T> : IConversion
{
    public static readonly Conversion<T> Of = (Conversion<T>)Conversions.For(typeof(T));

    /// <summary>The type's name in error messages.</summary>
    public virtual string Name => TypeNames.Of(typeof(T));

    /// <summary>Whether an overload with a parameter of this type takes the value as it is.</summary>
    public abstract bool Fits(nint stack, int position);

    /// <summary>Returns false if the value cannot be converted to this type.</summary>
    public abstract bool Read(nint stack, int position, out T value);

    public abstract void Push(nint stack, T value);

    /// <summary>
    /// The cast unboxes, so the value must be of exactly this type: a boxed int given to the
    /// conversion of long throws InvalidCastException.
    /// </summary>
    void IConversion.PushAny(nint stack, object value) => Push(stack, (T)value);

    object? IConversion.CheckAny(nint stack, int position) => Script.Check<T>(stack, position);

    /// <summary>
    /// The value is boxed even if the read fails, so a failed read as int gives a boxed number and
    /// not null. Test the result first.
    /// </summary>
    bool IConversion.ReadAny(nint stack, int position, out object? value)
    {
        bool isRead = Read(stack, position, out T found);
        value = found;
        return isRead;
    }
}

/// <summary>A conversion whose type is known only at run time.</summary>
internal interface IConversion
{
    void PushAny(nint stack, object value);
    object? CheckAny(nint stack, int position);
    bool ReadAny(nint stack, int position, out object? value);
}

internal static class Conversions
{
    /// <summary>
    /// Two threads may both run Make for a new type, but GetOrAdd gives them the same stored
    /// instance. EnumConversion needs this, because its shared boxes live in the instance.
    /// </summary>
    [PerProcess]
    private static readonly ConcurrentDictionary<Type, IConversion> Known = [];

    /// <summary>The conversion for an object's own type.</summary>
    public static IConversion For(Type type) => Known.GetOrAdd(type, static type => (IConversion)Make(type));

    private static object Make(Type type)
    {
        if (type == typeof(bool))
            return new BooleanConversion();
        if (type == typeof(string))
            return new TextConversion();
        // long and ulong are primitive too, so they must be caught before NumberConversion, which
        // throws for them.
        if (type == typeof(long))
            return new LongConversion();
        if (type == typeof(ulong))
            return new UlongConversion();
        if (type == typeof(byte[]))
            return new BytesConversion();
        if (type == typeof(LuaByteBuffer))
            return new ByteBufferConversion();
        if (type == typeof(object))
            return new AnyConversion();
        if (type == typeof(Type))
            return new TypeConversion();
        if (type == typeof(LuaFunction))
            return new ReferenceConversion<LuaFunction>(LuaKind.Function, static (state, number) => new(state, number));
        if (type == typeof(LuaTable))
            return new ReferenceConversion<LuaTable>(LuaKind.Table, static (state, number) => new(state, number));
        if (type == typeof(Vector2))
            return new Vector2Conversion();
        if (type == typeof(Vector3))
            return new Vector3Conversion();
        if (type == typeof(Vector4))
            return new Vector4Conversion();
        if (type == typeof(Quaternion))
            return new QuaternionConversion();
        if (type == typeof(Color))
            return new ColorConversion();
        if (type == typeof(Color32))
            return new Color32Conversion();
        if (Nullable.GetUnderlyingType(type) is { } value)
            return Generic(typeof(NullableConversion<>), value);
        if (type.IsEnum)
            return Generic(typeof(EnumConversion<>), type);
        // Reflection calls nint and nuint primitive, but NumberConversion has no case for them, so
        // they go on to StructureConversion.
        if (type.IsPrimitive && type != typeof(nint) && type != typeof(nuint))
            return Generic(typeof(NumberConversion<>), type);
        if (type.IsSubclassOf(typeof(Delegate)) && type != typeof(MulticastDelegate))
            return Generic(typeof(CallbackConversion<>), type);
        if (type.IsSZArray)
            return Generic(typeof(SequenceConversion<,>), type, type.GetElementType()!);
        // For an int item, List, IList and IEnumerable pass, because a list of int can be assigned
        // to them. HashSet does not pass and gets an ObjectConversion.
        if (type.GenericTypeArguments is [var item] && type.IsAssignableFrom(typeof(List<>).MakeGenericType(item)))
            return Generic(typeof(SequenceConversion<,>), type, item);
        if (type.GenericTypeArguments is [_, _] parts && type.GetGenericTypeDefinition() == typeof(Dictionary<,>))
            return Generic(typeof(DictionaryConversion<,>), parts);
        return Generic(type.IsValueType ? typeof(StructureConversion<>) : typeof(ObjectConversion<>), type);
    }

    private static object Generic(Type conversion, params Type[] arguments) =>
        Activator.CreateInstance(conversion.MakeGenericType(arguments))!;
}
