namespace VQ.SDK;

/// <summary>The outcome of a request to the publisher's SDK.</summary>
public class SDKCodeArgs : SDKBaseArgs
{
    public SDKCodeArgs() => (code, message) = (-1, "null");

    public SDKCodeArgs(string? jsonStr)
        : base(jsonStr) { }

    public int code
    {
        get => Get<int>();
        set => Set(value);
    }
    public string message
    {
        get => Get<string>();
        set => Set(value);
    }
}
