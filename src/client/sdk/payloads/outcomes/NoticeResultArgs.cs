namespace VQ.SDK;

public class NoticeResultArgs : SDKCodeArgs
{
    public NoticeResultArgs() { }

    public NoticeResultArgs(string? jsonStr)
        : base(jsonStr) { }

    public string data
    {
        get => Get<string>();
        set => Set(value);
    }
}
