namespace VQ.SDK;

public class PaySuccessArgs : SDKCodeArgs
{
    public PaySuccessArgs() { }

    public PaySuccessArgs(string? jsonStr)
        : base(jsonStr) { }
}
