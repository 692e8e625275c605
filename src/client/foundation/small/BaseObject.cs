/*
 * Gives derived records a reflection-based deep copy and a text dump. Clone starts a recursive
 * walk that duplicates an object shallowly and then replaces its field values or array elements by
 * copies. A map from originals to copies, compared by reference, is passed through the recursion,
 * so shared and cyclic references keep their shape.
 */
using System.Reflection;
using System.Text;

/// <summary>A record that supports deep copying and printing its fields.</summary>
public class BaseObject
{
    /// <summary>
    /// DeclaredOnly, because Copy climbs through the base types itself; reflection on a derived
    /// type does not return the private fields of its bases.
    /// </summary>
    private const BindingFlags AllFields =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    public BaseObject Clone() => (BaseObject)Copy(this, new(ReferenceEqualityComparer.Instance))!;

    private static object? Copy(object? original, Dictionary<object, object> copies)
    {
        if (
            original is null or string or Delegate or Type
            || original.GetType() is { IsPrimitive: true } or { IsEnum: true }
        )
            return original;
        if (copies.TryGetValue(original, out object? known))
            return known;
        object copy = Duplicate.Invoke(original, null)!;
        // Registered before its contents are visited: an object that refers back to itself then
        // finds its copy in the lookup above instead of recursing for ever.
        copies[original] = copy;
        if (copy is Array { Rank: 1 } array)
            for (int i = 0; i < array.Length; i++)
                array.SetValue(Copy(array.GetValue(i), copies), i);
        else
            for (Type? type = copy.GetType(); type is not null; type = type.BaseType)
                foreach (FieldInfo field in type.GetFields(AllFields))
                    field.SetValue(copy, Copy(field.GetValue(copy), copies));
        return copy;
    }

    private static readonly MethodInfo Duplicate = typeof(object).GetMethod(
        nameof(MemberwiseClone),
        BindingFlags.Instance | BindingFlags.NonPublic
    )!;

    public override string ToString()
    {
        StringBuilder text = new(GetType().Name + "\n");
        foreach (FieldInfo field in GetType().GetFields())
            text.Append($"({field.FieldType})   {field.Name} : {field.GetValue(this)}\n");
        return text.ToString();
    }
}

/// <summary>An item in a player's inventory.</summary>
public class Inventory : BaseObject
{
    public int ID;
}
