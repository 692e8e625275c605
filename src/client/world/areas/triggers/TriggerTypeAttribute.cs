using System.Reflection;

namespace AreaTrigger;

/// <summary>Tells editing tools which kind of shape a class is. Derived classes do not inherit it.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class TriggerTypeAttribute(ETriggerType type) : Attribute
{
    public ETriggerType ActTypeName { get; } = type;

    public static ETriggerType GetTypeFlag(object tagged) => getTypeFlagByType(tagged.GetType());

    public static ETriggerType getTypeFlagByType(Type type) =>
        type.GetCustomAttribute<TriggerTypeAttribute>()?.ActTypeName ?? ETriggerType.None;
}
