namespace VQ.UI;

/// <summary>The template that a view is made from.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class UIPrefbleNameAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}
