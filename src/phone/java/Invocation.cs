namespace Phone;

/// <summary>A call as a method's body sees it. Its arguments are known to fit the signature.</summary>
internal sealed class Invocation(object?[] arguments)
{
    /// <summary>What the body answers later, unless the answers file has messages of its own.</summary>
    public List<Message> Replies { get; } = [];

    public string? Text(int index) => (string?)arguments[index];

    public int Int(int index) => (int)arguments[index]!;

    public long Long(int index) => (long)arguments[index]!;

    public bool Flag(int index) => (bool)arguments[index]!;

    public void Reply(string method, string? text = "") => Replies.Add(new(method, text));
}
