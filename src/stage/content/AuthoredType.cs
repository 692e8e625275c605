using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Stage.Content;

/// <summary>
/// The cached description of a class's authored fields. The packer validates against it, loading sets fields through
/// it, and cloning copies exactly these fields.
/// </summary>
public sealed class AuthoredType
{
    private const BindingFlags DeclaredMembers =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    [PerProcess]
    private static readonly ConcurrentDictionary<Type, AuthoredType> Known = new();
    private readonly Dictionary<string, AuthoredMember> byName = [];

    private AuthoredType(Type type)
    {
        Type = type;
        List<AuthoredMember> members = [];
        foreach (Type level in Levels(type))
        foreach (MemberInfo member in level.GetMembers(DeclaredMembers).OrderBy(m => m.MetadataToken))
        {
            if (member is not (FieldInfo or PropertyInfo) || Obstacle(member, type) is not null)
                continue;
            AuthoredMember authored = new(member, TypeOf(member));
            if (byName.TryAdd(authored.Name, authored))
                members.Add(authored);
        }
        Members = members;
    }

    public static AuthoredType Of(Type type) => Known.GetOrAdd(type, static t => new AuthoredType(t));

    public Type Type { get; }

    /// <summary>The members in declaration order, base classes first.</summary>
    public IReadOnlyList<AuthoredMember> Members { get; }

    public AuthoredMember? Find(string name) => byName.GetValueOrDefault(name);

    /// <summary>Explains to an author why <see cref="Find"/> returns null for this name.</summary>
    public string ExplainMissing(string name)
    {
        MemberInfo? member = Levels(Type)
            .SelectMany(level => level.GetMember(name, MemberTypes.Field | MemberTypes.Property, DeclaredMembers))
            .FirstOrDefault();
        if (member is not null)
            return $"{Type.Name}.{name} cannot be authored: {Obstacle(member, Type)}.";
        string missing = $"{Type.Name} has no field \"{name}\".";
        if (Spelling.Suggest(name, Members.Select(m => m.Name)) is { } suggestion)
            return missing + suggestion;
        return Members.Count == 0 ? missing : $"{missing} It has {string.Join(", ", Members.Select(m => m.Name))}.";
    }

    /// <summary>Sets one field from content.</summary>
    /// <exception cref="ContentException">There is no such field, or the value does not fit it.</exception>
    public void Set(object target, string field, ContentValue value, IReferences references)
    {
        AuthoredMember member = Find(field) ?? throw new ContentException(ExplainMissing(field), value.Line);
        bool keepsRest =
            (member.Type.IsValueType && AuthoredMember.IsRecord(member.Type)) || AuthoredMember.IsEvent(member.Type);
        object? old = keepsRest ? member.Get(target) : null;
        member.Set(target, ValueReader.Read(value, member.Type, references, old));
    }

    /// <summary>Sets all fields. An invalid one is logged and keeps its default.</summary>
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

    private static Type TypeOf(MemberInfo member) =>
        member is FieldInfo field ? field.FieldType : ((PropertyInfo)member).PropertyType;

    /// <summary>Returns the reason why a field or property cannot be authored, or null if it can.</summary>
    private static string? Obstacle(MemberInfo member, Type owner)
    {
        if (member.IsDefined(typeof(NotAuthoredAttribute)) || member.IsDefined(typeof(CompilerGeneratedAttribute)))
            return "it is run-time state ([NotAuthored])";
        bool isMarked = member.IsDefined(typeof(AuthoredAttribute));
        return member switch
        {
            FieldInfo { IsInitOnly: true } or PropertyInfo { CanWrite: false } => "it is read-only",
            PropertyInfo { CanRead: false } => "it has no getter",
            PropertyInfo when owner.IsValueType => "a struct is authored by its fields, not by its properties",
            PropertyInfo property when property.GetIndexParameters().Length > 0 => "it is an indexer",
            _ when !isMarked && !IsPublic(member) => "it is neither public nor marked [Authored]",
            PropertyInfo property
                when property.GetMethod!.GetBaseDefinition().DeclaringType != property.DeclaringType =>
                "it overrides a property that is not authored",
            _ when !AuthoredMember.CanHold(TypeOf(member)) =>
                $"its type {Display(TypeOf(member))} is no number, text, enumeration, reference, struct, [Serializable] class, or list of those",
            _ => null,
        };
    }

    private static bool IsPublic(MemberInfo member) =>
        member is FieldInfo { IsPublic: true } or PropertyInfo { GetMethod.IsPublic: true, SetMethod.IsPublic: true };

    private static string Display(Type type) =>
        type.IsGenericType
            ? $"{type.Name.Split('`')[0]}<{string.Join(", ", type.GetGenericArguments().Select(Display))}>"
            : type.Name;
}
