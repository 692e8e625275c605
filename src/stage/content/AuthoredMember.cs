using System.Reflection;
using System.Runtime.CompilerServices;

namespace Stage.Content;

/// <summary>One authored field or property.</summary>
public sealed class AuthoredMember(MemberInfo member, Type type)
{
    public string Name => member.Name;
    public Type Type => type;

    internal MemberInfo Member => member;

    /// <summary>True for a property whose setter is not compiler-generated.</summary>
    internal bool HasSetterCode =>
        member is PropertyInfo property && !property.SetMethod!.IsDefined(typeof(CompilerGeneratedAttribute));

    // Reflection is fast enough here: loading sets each value once, and what runs each frame compiles its own accessors.
    public object? Get(object target) =>
        member is FieldInfo field ? field.GetValue(target) : ((PropertyInfo)member).GetValue(target);

    public void Set(object target, object? value)
    {
        if (member is FieldInfo field)
            field.SetValue(target, value);
        else
            ((PropertyInfo)member).SetValue(target, value, BindingFlags.DoNotWrapExceptions, null, null, null);
    }

    /// <summary>
    /// Returns true if content can author this type: numbers, strings, enums, references, records, and lists of them.
    /// </summary>
    public static bool CanHold(Type type)
    {
        if (ElementOf(type) is { } element)
            return CanHold(element);
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return CanHold(inner);
        return type.IsEnum
            || type == typeof(string)
            || (type.IsPrimitive && type != typeof(IntPtr) && type != typeof(UIntPtr))
            || type.IsAssignableTo(typeof(StageObject))
            || IsEvent(type)
            || IsRecord(type);
    }

    internal static bool IsEvent(Type type) => type.IsAssignableTo(typeof(Events.StageEventBase)) && !type.IsAbstract;

    /// <summary>
    /// A record is a struct with public fields, or a class that is marked [Serializable] or derives from one that is.
    /// The class may be abstract: content then names a derived class with "class".
    /// </summary>
    public static bool IsRecord(Type type) =>
        !type.IsPrimitive
        && !type.IsEnum
        && !type.IsByRefLike
        && type.Namespace?.StartsWith("System", StringComparison.Ordinal) != true
        && (
            type.IsValueType
                ? type.GetFields(BindingFlags.Instance | BindingFlags.Public).Length > 0
                : !type.IsAssignableTo(typeof(Delegate))
                    && (
                        type.IsDefined(typeof(SerializableAttribute), false)
                        || type.BaseType is { } parent && IsRecord(parent)
                    )
        );

    /// <summary>Returns the element type of an array or list, or null for other types.</summary>
    internal static Type? ElementOf(Type type) =>
        type.IsSZArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0]
        : null;
}
