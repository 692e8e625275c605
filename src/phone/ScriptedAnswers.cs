using System.Text.Json;
using System.Text.Json.Serialization;

namespace Phone;

/// <summary>Responses from a JSON file that override the phone's defaults. See docs/phone.md for the format.</summary>
internal sealed class ScriptedAnswers
{
    /// <param name="Messages">If null, the method sends its default messages.</param>
    public sealed record Answer(bool HasResult, object? Result, string? Error, List<Message>? Messages);

    private sealed record WrittenAnswer(
        JsonElement Returns = default,
        string? Error = null,
        WrittenMessage[]? Messages = null
    );

    private sealed record WrittenMessage(string Method, JsonElement Text = default, string? To = null, int Delay = 0);

    /// <summary>Unknown keys are errors, so that a typo is not silently ignored.</summary>
    private static readonly JsonSerializerOptions JsonOptions = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        RespectRequiredConstructorParameters = true,
        RespectNullableAnnotations = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
    };

    private readonly Dictionary<string, Answer> answers = [];

    public ScriptedAnswers(string? file, IEnumerable<string> methodNames)
    {
        if (file is null)
            return;
        try
        {
            var written = NotNull(
                JsonSerializer.Deserialize<Dictionary<string, WrittenAnswer?>>(File.ReadAllText(file), JsonOptions)
            );
            if (written.Keys.Except(methodNames).FirstOrDefault() is { } unknown)
                throw new JsonException($"The phone has no method {unknown}.");
            answers = written.ToDictionary(entry => entry.Key, entry => Read(NotNull(entry.Value)));
        }
        catch (Exception error) when (error is JsonException or FormatException)
        {
            throw new InvalidDataException(
                $"The answers in {Path.GetFileName(file)} make no sense: {error.Message}",
                error
            );
        }
    }

    public Answer? For(string javaClass, string method) =>
        answers.GetValueOrDefault($"{javaClass}.{method}")
        ?? answers.GetValueOrDefault($"{JavaClass.WithoutPackage(javaClass)}.{method}");

    private static Answer Read(WrittenAnswer answer) =>
        new(
            answer.Returns.ValueKind != JsonValueKind.Undefined,
            Value(answer.Returns),
            answer.Error,
            answer.Messages?.Select(message => Read(NotNull(message))).OrderBy(message => message.Delay).ToList()
        );

    private static Message Read(WrittenMessage message) =>
        new(message.Method, Text(message.Text), message.To, message.Delay);

    private static object? Value(JsonElement value) =>
        value.ValueKind switch
        {
            JsonValueKind.Number => value.GetInt32(),
            JsonValueKind.True or JsonValueKind.False => value.GetBoolean(),
            _ => Text(value),
        };

    /// <summary>A JSON value other than a string or null is sent as its source text.</summary>
    private static string? Text(JsonElement value) =>
        value.ValueKind switch
        {
            JsonValueKind.Undefined => "",
            JsonValueKind.String or JsonValueKind.Null => value.GetString(),
            _ => value.GetRawText(),
        };

    private static T NotNull<T>(T? value)
        where T : class => value ?? throw new JsonException("An object is expected where null stands.");
}
