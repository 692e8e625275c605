namespace VQ.SDK;

public class ExitgameFailureArgs : SDKCodeArgs
{
    public ExitgameFailureArgs() { }

    public ExitgameFailureArgs(string? jsonStr)
        : base(jsonStr) { }
}
