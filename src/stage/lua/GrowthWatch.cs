namespace LuaRuntime;

/// <summary>
/// Starts a .NET garbage collection when Lua's memory has doubled. A removed handler keeps its function, and all that
/// the function reaches, alive until it is collected. It weighs only a few bytes in .NET, so a program that makes
/// little garbage would keep it for hours.
/// </summary>
internal sealed class GrowthWatch
{
    private const int SlackKilobytes = 8 * 1024;

    /// <summary>Lua's lowest memory use since the last collection was started.</summary>
    private int lowest = int.MaxValue;

    public void See(int kilobytes)
    {
        lowest = Math.Min(lowest, kilobytes);
        if (kilobytes < 2L * lowest + SlackKilobytes)
            return;
        lowest = kilobytes;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
    }
}
