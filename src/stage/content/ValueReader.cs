/*
 * Converts parsed content, held as ContentValue, into .NET values of a requested type. Read picks
 * a reader by the type alone in nearly all cases, and the readers call Read again for list items
 * and parts of colours. ReadRecord is the fallback: it finds the class and lets AuthoredType set
 * each member. References to stage objects go to the IReferences that is passed down through the
 * calls. A value of the wrong form ends in Wrong, whose exception names the value, what was wanted
 * and the line.
 */
using System.Collections;
using System.Globalization;

namespace Stage.Content;

/// <summary>Resolves the references in content.</summary>
public interface IReferences
{
    /// <summary>Returns the object or asset that the value names, or null if it is missing.</summary>
    StageObject? Resolve(ContentValue value, Type type);
}

/// <summary>
/// Turns written values into those of a field's type. Vectors and other records may be written as a list of their
/// fields; colours as "#RRGGBBAA" or by name; rotations as three angles in degrees; enumerations by name.
/// </summary>
public static class ValueReader
{
    /// <summary>The field in which a record names its class, if that is not the declared type.</summary>
    public const string ClassField = "class";

    /// <param name="old">For a record, the existing value, which supplies the fields that content omits.</param>
    public static object? Read(ContentValue value, Type type, IReferences references, object? old = null)
    {
        // The order of these tests matters, since the first match wins and ReadRecord takes
        // whatever is left. Null is accepted for references, lists, nullable types and texts, but
        // not for numbers, truth values or enumerations.
        if (type.IsAssignableTo(typeof(StageObject)))
            return value.Data is null ? null : references.Resolve(value, type);
        if (AuthoredMember.ElementOf(type) is { } element)
            return value.Data is null ? null : ReadList(value, type, element, references);
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return value.Data is null ? null : Read(value, inner, references);
        if (type == typeof(string))
            return value.Data is null ? null : value.Data as string ?? throw Wrong(value, "a text");
        // Both bool and char are primitive types in .NET, so they must be handled before the
        // IsPrimitive test sends them to ReadNumber.
        if (type == typeof(bool))
            return value.Data is bool b ? b : throw Wrong(value, "true or false");
        if (type == typeof(char))
            return value.Data is string { Length: 1 } c ? c[0] : throw Wrong(value, "a single letter");
        if (type.IsEnum)
            return ReadEnum(value, type);
        if (type.IsPrimitive)
            return ReadNumber(value, type);
        // An existing event is kept and changed in place; a new one is made only when there is
        // none.
        if (AuthoredMember.IsEvent(type))
            return ReadEvent(value, old ?? Activator.CreateInstance(type, true)!, references);
        if (type == typeof(Color))
            return ReadColor(value, references);
        if (type == typeof(ParticleAmount))
            return ReadAmount(value, references);
        if (type == typeof(Color32))
            return (Color32)ReadColor(value, references);
        // Only a list of three means angles. A list of four or a record goes on to ReadRecord,
        // which sets the quaternion's own members.
        if (type == typeof(Quaternion) && value.Data is ContentValue[] { Length: 3 })
            return Quaternion.Euler((Vector3)ReadRecord(value, typeof(Vector3), references, null)!);
        return ReadRecord(value, type, references, old);
    }

    private static object ReadNumber(ContentValue value, Type type)
    {
        try
        {
            // Any long fits the range of a float, but a finite double may not: 1e39 would become
            // infinity and is refused.
            if (type == typeof(float))
                return value.Data switch
                {
                    long whole => whole,
                    double real when float.IsFinite((float)real) || !double.IsFinite(real) => (float)real,
                    double => throw Wrong(value, "a number below 3.4e38"),
                    _ => ReadWord(value),
                };
            // ChangeType rounds, so a fraction must be caught by the comparison with its floor:
            // 2.0 becomes the int 2, while 2.5 is refused. A number too large for the type, such
            // as 300 for a byte, throws OverflowException and ends in the error below.
            if (
                value.Data is long or double
                && Convert.ChangeType(value.Data, type, CultureInfo.InvariantCulture) is { } number
                && (
                    value.Data is long || type == typeof(double) || (double)value.Data == Math.Floor((double)value.Data)
                )
            )
                return number;
        }
        catch (Exception error) when (error is OverflowException or InvalidCastException) { }
        throw Wrong(
            value,
            type == typeof(float) || type == typeof(double) ? "a number" : $"a whole number that fits {type.Name}"
        );
    }

    // JSON has no literal for infinity, which curves need for stepped tangents.
    private static float ReadWord(ContentValue value) =>
        value.Data switch
        {
            "Infinity" => float.PositiveInfinity,
            "-Infinity" => float.NegativeInfinity,
            _ => throw Wrong(value, "a number"),
        };

    private static object ReadEnum(ContentValue value, Type type)
    {
        // A number is not checked against the defined names, so combined flags can be written this
        // way.
        if (value.Data is long number)
            return Enum.ToObject(type, number);
        // Names must match in case. TryParse also accepts several names separated by commas.
        if (value.Data is string name && Enum.TryParse(type, name, false, out object? found))
            return found;
        throw Wrong(value, $"one of {string.Join(", ", Enum.GetNames(type).Take(30))}");
    }

    private static Color ReadColor(ContentValue value, IReferences references)
    {
        if (value.Data is string text)
            return Color.TryParseHtml(text, out Color color) ? color : throw Wrong(value, "a colour like \"#ff8800\"");
        if (value.Data is ContentValue[] { Length: 3 or 4 } parts)
        {
            float Part(int i) => (float)Read(parts[i], typeof(float), references)!;
            // Without a fourth part the colour is opaque: [1, 0.5, 0] gets an alpha of 1.
            return new Color(Part(0), Part(1), Part(2), parts.Length == 4 ? Part(3) : 1f);
        }
        throw Wrong(value, "a colour");
    }

    /// <summary>Reads a number, a range [least, most], a curve, or a record with "Min", "Max" and "Curve".</summary>
    private static ParticleAmount ReadAmount(ContentValue value, IReferences references)
    {
        float Number(ContentValue part) => (float)ReadNumber(part, typeof(float));
        if (value.Data is long or double)
            return Number(value);
        if (value.Data is ContentValue[] { Length: 2 } range)
            return new(Number(range[0]), Number(range[1]));
        if (value.Data is not ContentRecord fields)
            throw Wrong(value, "a number, [least, most] or a curve");
        // "Keys" marks the record as a curve itself, as opposed to an amount that has a curve in
        // its "Curve" field.
        if (fields.Any(field => field.Name == nameof(AnimationCurve.Keys)))
            return new((AnimationCurve)ReadRecord(value, typeof(AnimationCurve), references, null)!);
        // Writing "Min" is enough to make the amount random. Fields that are left out keep the
        // values of this default.
        ParticleAmount defaults = new(1f) { IsRandom = fields.Any(field => field.Name == nameof(ParticleAmount.Min)) };
        // This calls ReadRecord directly, because Read would send the type straight back here
        // without end.
        return (ParticleAmount)ReadRecord(value, typeof(ParticleAmount), references, defaults)!;
    }

    /// <summary>
    /// The written list replaces the persistent listeners as a whole; it is not merged with those
    /// the target had.
    /// </summary>
    private static object ReadEvent(ContentValue value, object target, IReferences references)
    {
        ((Events.StageEventBase)target).Persistent = (Events.PersistentListener[])ReadList(
            value,
            typeof(Events.PersistentListener[]),
            typeof(Events.PersistentListener),
            references
        );
        return target;
    }

    private static object ReadList(ContentValue value, Type type, Type element, IReferences references)
    {
        if (value.Data is not ContentValue[] items)
            throw Wrong(value, "a list");
        var array = Array.CreateInstance(element, items.Length);
        // Items are read without an old value, so each record in a list starts from its class's
        // defaults.
        for (int i = 0; i < items.Length; i++)
            array.SetValue(Read(items[i], element, references), i);
        // Any list type other than an array needs a constructor that takes the items, as List<T>
        // has.
        return type.IsArray ? array : (IList)Activator.CreateInstance(type, array)!;
    }

    private static object? ReadRecord(ContentValue value, Type type, IReferences references, object? old)
    {
        // Null for a value type is not caught here and ends in the error at the bottom.
        if (value.Data is null && !type.IsValueType)
            return null;
        type = ReadClass(value, type);
        // A struct is boxed here and its members are set in the box, so callers must use the
        // returned object. An old class instance is changed in place.
        object record = old ?? Activator.CreateInstance(type, true)!;
        AuthoredType described = AuthoredType.Of(type);
        // A record sets members by name, a list by position in described.Members. A shorter list
        // leaves the remaining members as they were, and a longer one is refused. Reordering the
        // members therefore changes what written lists mean.
        if (value.Data is ContentRecord fields)
            foreach (var (name, field) in fields.Where(field => field.Name != ClassField))
                described.Set(record, name, field, references);
        else if (value.Data is ContentValue[] list && list.Length <= described.Members.Count)
            for (int i = 0; i < list.Length; i++)
                described.Set(record, described.Members[i].Name, list[i], references);
        else
            throw Wrong(value, $"a record or list with {string.Join(", ", described.Members.Select(m => m.Name))}");
        return record;
    }

    /// <summary>Returns the class that the record names with "class", or else the field's own type.</summary>
    private static Type ReadClass(ContentValue value, Type fieldType)
    {
        ContentValue? written = (value.Data as ContentRecord)?.Find(ClassField);
        // An abstract type cannot be created, so for it a missing "class" goes on to the error
        // that lists the choices.
        if (written is null && !fieldType.IsAbstract)
            return fieldType;
        Type[] classes = ContentTypes.RecordClasses(fieldType);
        string? name = written?.Data as string;
        // Full names are tried first, so they can settle a clash. With A.Wave and B.Wave, "Wave"
        // finds two and the error lists both full names, while "A.Wave" finds one.
        Type[] found = Array.FindAll(classes, type => type.FullName == name);
        if (found.Length == 0)
            found = Array.FindAll(classes, type => type.Name == name);
        if (found.Length == 1)
            return found[0];
        string choices = string.Join(
            ", ",
            found.Length > 1 ? found.Select(t => t.FullName) : classes.Select(t => t.Name)
        );
        throw written is null
            ? new ContentException($"A {fieldType.Name} names its \"class\": one of {choices}.", value.Line)
            : Wrong(written, $"one of {choices}");
    }

    /// <summary>
    /// Returns the exception instead of throwing it, so that callers can write throw inside an
    /// expression.
    /// </summary>
    private static ContentException Wrong(ContentValue value, string wanted) =>
        new($"{Describe(value.Data)} stands where {wanted} belongs.", value.Line);

    /// <summary>
    /// The invariant culture keeps the decimal point in messages, and true and false are spelled as
    /// in content, not as .NET's "True" and "False".
    /// </summary>
    private static string Describe(object? data) =>
        data switch
        {
            null => "null",
            string s => $"\"{s}\"",
            ContentValue[] => "A list",
            ContentRecord => "A record",
            bool b => b ? "true" : "false",
            _ => Convert.ToString(data, CultureInfo.InvariantCulture)!,
        };
}
