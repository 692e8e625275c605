namespace VQ.SDK;

/// <summary>Sharing to other apps. The result comes to <see cref="ZRSDKListener"/>.</summary>
public static class ZRShareManager
{
    private static readonly HostOwned<ZRShare_Platform> platform = new(() => new ZRShare_Android());
    private static ZRShare_Platform mPlatform => platform.Value;

    public static void OpenShareWall(string? shareJson) => mPlatform.OpenShareWall(shareJson);
    public static void OpenShareType(int shareType, string? shareJson) => mPlatform.OpenShareType(shareType, shareJson);
}
