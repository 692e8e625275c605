using Stage.Content;
using VQ.Manager;

namespace AppFrame;

/// <summary>
/// Prepares on other threads what the start will need, while the window opens. Whoever comes too early waits or does
/// the work itself.
/// </summary>
public static class EarlyWork
{
    public static void Begin()
    {
        Task.Run(() => ContentTypes.Find(nameof(Main)));
        // The first text takes a hundred times as long to read as the next ones.
        Task.Run(() => ConfigYaml.Parse<VersionInfo>("General: { CDNS: [], EnableSDKLog: true }"));
    }
}
