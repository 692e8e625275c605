using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Stage.Content;

/// <summary>
/// What content can say about objects of one class: its authored fields, described once. The packer checks against it,
/// loading sets by it, and copies carry exactly these fields.
/// </summary>
public sealed class AuthoredType
{
    [PerProcess]
    private static readonly ConcurrentDictionary<Type, AuthoredType> Known = new();
    private readonly Dictionary<string, AuthoredMember> byName = [];

    private AuthoredType(Type type)
    {
        Type = type;
        List<AuthoredMember> members = [];
        foreach (Type level in Levels(type))
        foreach (
            MemberInfo member in level
                .GetMembers(
                    BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly
                )
                .OrderBy(m => m.MetadataToken)
        )
            if (Describe(member, type) is { } described && byName.TryAdd(described.Name, described))
                members.Add(described);
        Members = members;
    }

    public static AuthoredType Of(Type type) => Known.GetOrAdd(type, static t => new AuthoredType(t));

    public Type Type { get; }

    /// <summary>Those of base classes first, each class in the order of its source.</summary>
    public IReadOnlyList<AuthoredMember> Members { get; }

    public AuthoredMember? Find(string name) => byName.GetValueOrDefault(name);

    /// <summary>Sets one field from content.</summary>
    /// <exception cref="ContentException">There is no such field, or the value does not fit it.</exception>
    public void Set(object target, string field, ContentValue value, IReferences references)
    {
        AuthoredMember member =
            Find(field) ?? throw new ContentException($"{Type.Name} has no field \"{field}\".", value.Line);
        bool keepsRest =
            (member.Type.IsValueType && AuthoredMember.IsRecord(member.Type)) || AuthoredMember.IsEvent(member.Type);
        object? old = keepsRest ? member.Get(target) : null;
        member.Set(target, ValueReader.Read(value, member.Type, references, old));
    }

    /// <summary>A field that does not fit is logged and left as the class has it.</summary>
    internal static void SetAll(StageObject target, ContentRecord fields, IReferences references)
    {
        AuthoredType type = Of(target.GetType());
        foreach (var (name, value) in fields)
            try
            {
                type.Set(target, name, value, references);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error, target);
            }
    }

    private static IEnumerable<Type> Levels(Type type)
    {
        Stack<Type> levels = new();
        for (
            Type? at = type;
            at is not null && at != typeof(object) && at != typeof(ValueType) && at != typeof(StageObject);
            at = at.BaseType
        )
            levels.Push(at);
        return levels;
    }

    private static AuthoredMember? Describe(MemberInfo member, Type of)
    {
        if (member.IsDefined(typeof(NotAuthoredAttribute)) || member.IsDefined(typeof(CompilerGeneratedAttribute)))
            return null;
        bool chosen = member.IsDefined(typeof(AuthoredAttribute));
        if (member is FieldInfo field)
            return !field.IsInitOnly && (field.IsPublic || chosen) && AuthoredMember.CanHold(field.FieldType)
                ? new(field, field.FieldType)
                : null;
        // A struct's properties follow from its fields.
        if (
            member is not PropertyInfo { CanRead: true, CanWrite: true } property
            || of.IsValueType
            || property.GetIndexParameters().Length > 0
        )
            return null;
        if (!chosen && !(property.GetMethod!.IsPublic && property.SetMethod!.IsPublic))
            return null;
        if (property.GetMethod!.GetBaseDefinition().DeclaringType != property.DeclaringType)
            return null;
        return AuthoredMember.CanHold(property.PropertyType) ? new(property, property.PropertyType) : null;
    }
}
