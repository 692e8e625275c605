/// <summary>Gives an enumeration's value a second name.</summary>
[AttributeUsage(AttributeTargets.All)]
public sealed class AliasAttribute : Attribute
{
    public string Name { get; set; } = "";
    public string AliasName { get; set; } = "";
}

/// <summary>How tools show a setting.</summary>
[AttributeUsage(AttributeTargets.All)]
public sealed class PropertyDisplayAttribute(string displayName, params object[] args) : Attribute
{
    public string DisplayName { get; } = displayName;
    public object[] Args { get; } = args;
}

public sealed class IForwardAttribute : Attribute;

public sealed class IForwardModallessAttribute : Attribute;
