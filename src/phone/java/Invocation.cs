namespace Phone;

/// <summary>The arguments of a call, already checked against the method's signature, and its replies.</summary>
internal sealed class Invocation(object?[] arguments)
{
    /// <summary>The messages to send afterwards, unless the answers file overrides them.</summary>
    public List<Message> Replies { get; } = [];

    public string? Text(int index) => (string?)arguments[index];

    public int Int(int index) => (int)arguments[index]!;

    public long Long(int index) => (long)arguments[index]!;

    public bool Flag(int index) => (bool)arguments[index]!;

    public void Reply(string method, string? text = "") => Replies.Add(new(method, text));
}
