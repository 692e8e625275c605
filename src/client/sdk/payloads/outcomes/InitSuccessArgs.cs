namespace VQ.SDK;

public class InitSuccessArgs : SDKCodeArgs
{
    public InitSuccessArgs() { }

    public InitSuccessArgs(string? jsonStr)
        : base(jsonStr) { }
}
