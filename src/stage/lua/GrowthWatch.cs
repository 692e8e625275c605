namespace LuaRuntime;

/// <summary>
/// Starts the program's collector when the scripts' memory has doubled. A removed handler holds its function, and all
/// that this reaches, until that collector finds it; but to that collector it weighs a few bytes, and a program that
/// makes little garbage would leave it for hours.
/// </summary>
internal sealed class GrowthWatch
{
    private const int SlackKilobytes = 8 * 1024;

    /// <summary>The least that scripts held since the last collection was started.</summary>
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
