namespace VQ.SDK;

public class LoginFailureArgs : SDKCodeArgs
{
    public LoginFailureArgs() { }

    public LoginFailureArgs(string? jsonStr)
        : base(jsonStr) { }
}
