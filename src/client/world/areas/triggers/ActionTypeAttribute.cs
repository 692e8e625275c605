using System.Reflection;

namespace AreaTrigger;

/// <summary>Tells editing tools which kind of action a class is. Derived classes do not inherit it.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ActionTypeAttribute(EActionType type) : Attribute
{
    public EActionType ActTypeName { get; } = type;

    public static EActionType GetTypeFlag(object tagged) => getTypeFlagByType(tagged.GetType());

    public static EActionType getTypeFlagByType(Type type) =>
        type.GetCustomAttribute<ActionTypeAttribute>()?.ActTypeName ?? EActionType.None;
}
