namespace VQ.SDK;

/// <summary>Sharing to other apps. The result comes to <see cref="ZRSDKListener"/>.</summary>
public static class ZRShareManager
{
    private static readonly HostOwned<ZRShare_Platform> platform = new(() => new ZRShare_Android());

    public static void OpenShareWall(string? shareJson) => platform.Value.OpenShareWall(shareJson);
    public static void OpenShareType(int shareType, string? shareJson) => platform.Value.OpenShareType(shareType, shareJson);
}
