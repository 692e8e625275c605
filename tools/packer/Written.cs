/*
 * Wraps plain C# values as content values and records for compilers that generate fields, and
 * reads a record's field with a fallback.
 */
using System.Collections;
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>Makes content values for compilers that generate fields, and reads optional fields.</summary>
internal static class Written
{
    public static ContentRecord Record(params (string Name, object? Value)[] fields) =>
        [.. fields.Select(field => (field.Name, Value(field.Value)))];

    /// <summary>
    /// Strings and records are enumerable too, so the list case excludes them; otherwise they would
    /// be split into elements.
    /// </summary>
    public static ContentValue Value(object? value) =>
        value switch
        {
            float number => new((double)number),
            Vector3 v => Value(new[] { v.X, v.Y, v.Z }),
            Quaternion q => Value(new[] { q.X, q.Y, q.Z, q.W }),
            Color c => Value(new[] { c.R, c.G, c.B, c.A }),
            IEnumerable list and not (string or ContentRecord) => new(list.Cast<object?>().Select(Value).ToArray()),
            _ => new(value),
        };

    /// <summary>
    /// The fallback stands only for an absent field.
    /// </summary>
    public static T Read<T>(this ContentRecord fields, string name, T fallback) =>
        fields.Find(name) is { } value ? AssetCompiler.Read<T>(value) : fallback;
}
