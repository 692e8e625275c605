/*
 * Attaches a label, a control kind and optional extra arguments to a field as metadata; the
 * attribute only stores them, so code that wants them must read them through reflection.
 */
namespace AreaTrigger;

public enum EUIType
{
    IntField,
    FloatField,
    TextField,
    ObjField,
    ColorField,
    PropertyField,
    CurveField,
    IntSilder,
    FloatSlider,
    LabelField,
    Button,
    Foldout,
    Toggle,
    ToggleLeft,
    Vector2,
    Vector3,
    Vector4,
}

/// <summary>Tells editing tools with which label and control to show a field.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class DisplayAttribute(string displayName, EUIType type, params object[] args) : Attribute
{
    public string DisplayName { get; } = displayName;
    public EUIType UIType { get; } = type;
    /// <summary>
    /// Empty rather than null when the attribute is written without extra arguments.
    /// </summary>
    public object[] Args { get; } = args;
}
