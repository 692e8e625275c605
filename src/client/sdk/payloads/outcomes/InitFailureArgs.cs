namespace VQ.SDK;

public class InitFailureArgs : SDKCodeArgs
{
    public InitFailureArgs() { }

    public InitFailureArgs(string? jsonStr)
        : base(jsonStr) { }
}
