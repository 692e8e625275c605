namespace VQ.SDK;

public class PayFailureArgs : SDKCodeArgs
{
    public PayFailureArgs() { }

    public PayFailureArgs(string? jsonStr)
        : base(jsonStr) { }
}
