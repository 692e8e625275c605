/*
 * Translates between JSON text and plain values by two recursive walks. Read parses the text into
 * a document, and Value copies that into lists, dictionaries and simple values that remain usable
 * once the document is disposed. Write goes the other way, choosing the JSON form by the runtime
 * type of each value. Parser errors leave Read as a JsonException without the quoted input. A
 * round trip can change a number's type: the double 2.0 is written as 2 and read back as a long.
 */
using System.Collections;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Stage;

/// <summary>
/// Converts any JSON to and from plain values: string, long, double, bool, null, a list, or a dictionary that preserves
/// key order. Invalid JSON throws a <see cref="JsonException"/>.
/// </summary>
public static class JsonText
{
    private static readonly JsonWriterOptions Compact = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static object? Read(string text)
    {
        try
        {
            using JsonDocument document = JsonDocument.Parse(text);
            return Value(document.RootElement);
        }
        catch (JsonException error)
        {
            throw WithoutQuotation(error);
        }
        catch (InvalidOperationException)
        {
            throw new JsonException("The JSON text holds half of an escaped character.");
        }
    }

    /// <summary>
    /// A list, a bare value or null fails with the same exception type as invalid text.
    /// </summary>
    public static OrderedDictionary<string, object?> ReadObject(string text) =>
        Read(text) as OrderedDictionary<string, object?> ?? throw new JsonException("The text is no JSON object.");

    /// <summary>Compact, without spaces.</summary>
    public static string Write(object? value)
    {
        using MemoryStream text = new();
        // The inner block disposes the writer, which flushes it; the stream is incomplete before
        // that.
        using (Utf8JsonWriter writer = new(text, Compact))
            Write(writer, value);
        // The buffer is usually longer than what was written, so Length limits the part that is
        // decoded.
        return System.Text.Encoding.UTF8.GetString(text.GetBuffer(), 0, (int)text.Length);
    }

    /// <summary>
    /// Removes the quoted input from a parser's message, since it can contain credentials and ends up in logs.
    /// </summary>
    internal static JsonException WithoutQuotation(JsonException error) =>
        new($"The JSON text does not fit in line {error.LineNumber + 1}, after {error.BytePositionInLine} bytes.");

    private static object? Value(JsonElement element)
    {
        switch (element.ValueKind)
        {
            case JsonValueKind.String:
                return element.GetString();
            case JsonValueKind.True:
                return true;
            case JsonValueKind.False:
                return false;
            case JsonValueKind.Number:
                // 5 becomes a long, while 5.0, 1e3 and whole numbers beyond the range of long
                // become doubles. Without the cast to object, the conditional would turn each long
                // into a double.
                return element.TryGetInt64(out long whole) ? whole : (object)element.GetDouble();
            case JsonValueKind.Array:
                // ToList runs the conversion now; a lazy sequence would read the document after
                // its disposal.
                return element.EnumerateArray().Select(Value).ToList();
            case JsonValueKind.Object:
                // A repeated key keeps its first position and takes the last value: a=1, b=2, a=3
                // gives a=3, b=2.
                OrderedDictionary<string, object?> map = [];
                foreach (JsonProperty member in element.EnumerateObject())
                    map[member.Name] = Value(member.Value);
                return map;
            default:
                return null;
        }
    }

    private static void Write(Utf8JsonWriter writer, object? value)
    {
        // The order of cases matters: a string is also a sequence of characters, and a map is also
        // a sequence of pairs, so both come before the general list.
        switch (value)
        {
            case null:
                writer.WriteNullValue();
                break;
            case string text:
                writer.WriteStringValue(text);
                break;
            case bool flag:
                writer.WriteBooleanValue(flag);
                break;
            case int whole:
                writer.WriteNumberValue(whole);
                break;
            case long whole:
                writer.WriteNumberValue(whole);
                break;
            case float number when float.IsFinite(number):
                writer.WriteNumberValue(number);
                break;
            case double number when double.IsFinite(number):
                writer.WriteNumberValue(number);
                break;
            case IEnumerable<KeyValuePair<string, object?>> map:
                writer.WriteStartObject();
                foreach (var (key, member) in map)
                {
                    writer.WritePropertyName(key);
                    Write(writer, member);
                }
                writer.WriteEndObject();
                break;
            case IEnumerable list:
                writer.WriteStartArray();
                foreach (object? item in list)
                    Write(writer, item);
                writer.WriteEndArray();
                break;
            default:
                // Other types become JSON strings, a decimal 5 as "5" for example. NaN and the
                // infinities also end here, because WriteNumberValue throws for them.
                writer.WriteStringValue(Convert.ToString(value, System.Globalization.CultureInfo.InvariantCulture));
                break;
        }
    }
}
