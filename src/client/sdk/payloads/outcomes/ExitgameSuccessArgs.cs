namespace VQ.SDK;

public class ExitgameSuccessArgs : SDKCodeArgs
{
    public ExitgameSuccessArgs() { }

    public ExitgameSuccessArgs(string? jsonStr)
        : base(jsonStr) { }
}
