namespace VQ.SDK;

public class LogoutSuccessArgs : SDKCodeArgs
{
    public LogoutSuccessArgs() { }

    public LogoutSuccessArgs(string? jsonStr)
        : base(jsonStr) { }
}
