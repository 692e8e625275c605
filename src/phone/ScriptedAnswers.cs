using System.Text.Json;
using Stage;

namespace Phone;

/// <summary>What a data file makes the phone answer in place of its own ways: an object whose keys are "Class.Method", with or without the
/// class's package, each with "returns" (a number, text or truth value), "error" (the call fails with it) and "messages": a list of
/// "method", "text" (a text, or any JSON that is sent as text), "delay" in milliseconds, and "to" when the class's own listener is not meant.</summary>
internal sealed class ScriptedAnswers
{
    public sealed record Message(string? To, string Method, string Text, int Delay);
    public sealed record Answer(bool HasResult, object? Result, string? Error, Message[]? Messages);

    private readonly Dictionary<string, Answer> answers = [];

    public ScriptedAnswers(string? file)
    {
        if (file is null || !File.Exists(file)) return;
        try
        {
            using JsonDocument document = JsonDocument.Parse(File.ReadAllBytes(file), new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true });
            foreach (JsonProperty entry in document.RootElement.EnumerateObject()) answers[entry.Name] = Read(entry.Value);
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException or KeyNotFoundException or FormatException)
        {
            DebugLog.Error($"The phone answers in its own ways, since {Path.GetFileName(file)} cannot be read: {error.Message}");
            answers.Clear();
        }
    }

    public Answer? For(string javaClass, string method) =>
        answers.GetValueOrDefault($"{javaClass}.{method}") ?? answers.GetValueOrDefault($"{javaClass[(javaClass.LastIndexOf('.') + 1)..]}.{method}");

    private static Answer Read(JsonElement entry) => new(
        entry.TryGetProperty("returns", out var value),
        value.ValueKind switch
        {
            JsonValueKind.Undefined or JsonValueKind.Null => null,
            JsonValueKind.Number => value.GetInt32(),
            JsonValueKind.True => true,
            JsonValueKind.False => false,
            _ => Text(value),
        },
        entry.TryGetProperty("error", out var error) ? error.GetString() : null,
        entry.TryGetProperty("messages", out var messages) ? [.. messages.EnumerateArray().Select(m => new Message(
            m.TryGetProperty("to", out var to) ? to.GetString() : null,
            m.GetProperty("method").GetString()!,
            m.TryGetProperty("text", out var text) ? Text(text) : "",
            m.TryGetProperty("delay", out var delay) ? delay.GetInt32() : 0))] : null);

    private static string Text(JsonElement value) => value.ValueKind == JsonValueKind.String ? value.GetString()! : value.GetRawText();
}
