namespace Phone;

/// <summary>Sharing to other apps, which always succeeds.</summary>
internal sealed class ShareSdk : JavaClass
{
    private const string Result = "ZRShare_OpenShareResultCB";
    private const string Shared = """{"code":0}""";

    public ShareSdk()
        : base("com.zembrano.qmrt.ZRShare")
    {
        SetsListener("ZRShare_OnGame(SB)");
        Answers("ZRShare_OpenShareWall(S)", Result, Shared);
        Answers("ZRShare_OpenShareType(IS)", Result, Shared);
    }
}
