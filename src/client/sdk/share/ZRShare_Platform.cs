namespace VQ.SDK;

/// <summary>The sharing operations. This base class logs each and returns default values.</summary>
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
