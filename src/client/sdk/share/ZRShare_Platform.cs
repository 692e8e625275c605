namespace VQ.SDK;

/// <summary>The operations of sharing, with their log lines and neutral answers.</summary>
public class ZRShare_Platform : ServiceBridge
{
    private protected override string JavaPrefix => "ZRShare_";

    public void OpenShareWall(string? shareJson) => Run("OpenShareWall", shareJson);

    public void OpenShareType(int shareType, string? shareJson)
    {
        Log($"OpenShareType => {shareType} \n {shareJson}");
        Send("OpenShareType", shareType, shareJson);
    }
}
