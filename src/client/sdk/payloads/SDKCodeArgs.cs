namespace VQ.SDK;

/// <summary>The outcome of a request to the publisher's SDK.</summary>
public class SDKCodeArgs : SDKBaseArgs
{
    public SDKCodeArgs() => (code, message) = (-1, "null");
    public SDKCodeArgs(string? jsonStr) : base(jsonStr) { }

    public int code { get => Get<int>(); set => Set(value); }
    public string message { get => Get<string>(); set => Set(value); }
}

public class InitSuccessArgs : SDKCodeArgs { public InitSuccessArgs() { } public InitSuccessArgs(string? jsonStr) : base(jsonStr) { } }
public class InitFailureArgs : SDKCodeArgs { public InitFailureArgs() { } public InitFailureArgs(string? jsonStr) : base(jsonStr) { } }
public class LoginFailureArgs : SDKCodeArgs { public LoginFailureArgs() { } public LoginFailureArgs(string? jsonStr) : base(jsonStr) { } }
public class LogoutSuccessArgs : SDKCodeArgs { public LogoutSuccessArgs() { } public LogoutSuccessArgs(string? jsonStr) : base(jsonStr) { } }
public class LogoutFailureArgs : SDKCodeArgs { public LogoutFailureArgs() { } public LogoutFailureArgs(string? jsonStr) : base(jsonStr) { } }
public class PaySuccessArgs : SDKCodeArgs { public PaySuccessArgs() { } public PaySuccessArgs(string? jsonStr) : base(jsonStr) { } }
public class PayFailureArgs : SDKCodeArgs { public PayFailureArgs() { } public PayFailureArgs(string? jsonStr) : base(jsonStr) { } }
public class ExitgameSuccessArgs : SDKCodeArgs { public ExitgameSuccessArgs() { } public ExitgameSuccessArgs(string? jsonStr) : base(jsonStr) { } }
public class ExitgameFailureArgs : SDKCodeArgs { public ExitgameFailureArgs() { } public ExitgameFailureArgs(string? jsonStr) : base(jsonStr) { } }
public class SurveyResultArgs : SDKCodeArgs { public SurveyResultArgs() { } public SurveyResultArgs(string? jsonStr) : base(jsonStr) { } }

public class NoticeResultArgs : SDKCodeArgs
{
    public NoticeResultArgs() { }
    public NoticeResultArgs(string? jsonStr) : base(jsonStr) { }

    public string data { get => Get<string>(); set => Set(value); }
}
