using System.Reflection;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Stage;

/// <summary>
/// Serializes objects as JSON by their public fields, in declaration order. A missing key leaves the field's default,
/// an unknown key is ignored, and a null string is written as "".
/// </summary>
public static class JsonFields
{
    private static readonly JsonSerializerOptions Options = new()
    {
        IncludeFields = true,
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        Converters = { new LenientText() },
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { OnlyFields } },
    };

    public static string Write<T>(T record)
        where T : class => JsonSerializer.Serialize(record, Options);

    /// <summary>Throws a <see cref="JsonException"/> if the JSON does not match the type.</summary>
    public static T Read<T>(string json)
        where T : class
    {
        T? record;
        try
        {
            record = JsonSerializer.Deserialize<T>(json, Options);
        }
        catch (JsonException error)
        {
            throw JsonText.WithoutQuotation(error);
        }
        return record ?? throw new JsonException("The text holds no record.");
    }

    private static void OnlyFields(JsonTypeInfo type)
    {
        for (int i = type.Properties.Count - 1; i >= 0; i--)
            if (type.Properties[i].AttributeProvider is not FieldInfo)
                type.Properties.RemoveAt(i);
    }

    /// <summary>Accepts a number where a string is expected, because scripts mix the two.</summary>
    private sealed class LenientText : JsonConverter<string>
    {
        public override bool HandleNull => true;

        public override string Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            if (reader.TokenType is JsonTokenType.StartArray or JsonTokenType.StartObject)
                throw new JsonException("A text is expected here.");
            if (reader.TokenType == JsonTokenType.Null)
                return "";
            return reader.TokenType == JsonTokenType.String
                ? reader.GetString()!
                : System.Text.Encoding.UTF8.GetString(reader.ValueSpan);
        }

        public override void Write(Utf8JsonWriter writer, string? value, JsonSerializerOptions options) =>
            writer.WriteStringValue(value ?? "");
    }
}
