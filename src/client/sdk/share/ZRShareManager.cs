/*
 * Hands share requests to a ZRShare_Android, which is created when platform is first read and
 * registers the listener with Java in its constructor, before the request itself goes out.
 */
namespace VQ.SDK;

/// <summary>Sharing to other apps. The result comes to <see cref="ZRSDKListener"/>.</summary>
public static partial class ZRShareManager
{
    [PerHost]
    private static ZRShare_Platform platform
    {
        get => field ??= new ZRShare_Android();
        set;
    }
    private static ZRShare_Platform mPlatform => platform;

    public static void OpenShareWall(string? shareJson) => mPlatform.OpenShareWall(shareJson);

    public static void OpenShareType(int shareType, string? shareJson) => mPlatform.OpenShareType(shareType, shareJson);
}
