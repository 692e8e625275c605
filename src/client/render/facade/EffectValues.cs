using System.Globalization;

namespace PostProcessingX;

/// <summary>
/// The settings of an effect as its caller gave them, read by position. A position takes exactly its own type, so a
/// script's number, which is a double, fits only where <see cref="Number"/> reads it.
/// </summary>
public readonly struct EffectValues(object?[] values)
{
    public int Count => values.Length;

    /// <summary>Returns <paramref name="absent"/> if there are too few values.</summary>
    public T Get<T>(int position, T absent) => position < Count ? (T)values[position]! : absent;

    /// <summary>Converts a number of any type.</summary>
    public float Number(int position, float absent) =>
        position >= Count
            ? absent
            : values[position] switch
            {
                null or string or bool => (float)values[position]!, // throws, as for any value of the wrong type
                var number => Convert.ToSingle(number, CultureInfo.InvariantCulture),
            };

    /// <summary>Returns null, and does not throw, if the value has another type.</summary>
    public T? Optional<T>(int position, T? absent)
        where T : class => position < Count ? values[position] as T : absent;
}
