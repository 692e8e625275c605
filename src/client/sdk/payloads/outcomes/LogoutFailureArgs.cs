namespace VQ.SDK;

public class LogoutFailureArgs : SDKCodeArgs
{
    public LogoutFailureArgs() { }

    public LogoutFailureArgs(string? jsonStr)
        : base(jsonStr) { }
}
