using System.Text;
using LuaRuntime;
using VQ.TCP;

/// <summary>
/// Statistics of the game connection's messages. The connection reports each message as an event of
/// <see cref="GenericStats"/>; it does not fill the tables of this class. Main thread only.
/// </summary>
public static partial class NetworkStats
{
    /// <summary>The frames in which each message number was recorded.</summary>
    [PerHost]
    public static readonly Dictionary<int, List<int>> sendStats = [];

    [PerHost]
    public static readonly Dictionary<int, List<int>> receiveStats = [];

    [PerHost]
    private static readonly Dictionary<int, string> cmdToStackMap = [];

    public static void ReceivePackage(ModMessage message)
    {
        if (StatSettings.EnableBasicStats)
            Stat("recv", message.MsgNum);
    }

    public static void SendPackage(ModMessage message)
    {
        if (StatSettings.EnableBasicStats)
            Stat("send", message.MsgNum);
    }

    public static void RecordPackage(ModMessage message, Dictionary<int, List<int>> table)
    {
        if (!StatSettings.EnablePackageStats)
            return;
        if (!table.TryGetValue(message.MsgNum, out List<int>? frames))
            table[message.MsgNum] = frames = [];
        frames.Add(Time.FrameCount);
        TimeStats.RecordTime();
    }

    public static void ResetPackageStats()
    {
        sendStats.Clear();
        receiveStats.Clear();
    }

    public static string GetPackageStats() => Describe("send", sendStats) + Describe("recv", receiveStats);

    /// <summary>Remembers which script is registering a handler for this command.</summary>
    public static void OnRegisterNotify(int cmd, LuaFunction? handler)
    {
        if (StatSettings.EnableBasicStats)
            cmdToStackMap[cmd] = $"#{cmd}:{DebugUtil.OneLine(DebugUtil.GetLuaStack())}";
    }

    public static string GetCmdHandlerId(int cmd) => cmdToStackMap.GetValueOrDefault(cmd) ?? $"#{cmd}:unknown";

    /// <summary>Only logs a failure, because a full disk must not stop the connection.</summary>
    private static void Stat(string direction, ushort number) =>
        DebugLog.Guard(() => GenericStats.Stat("gamesocket", direction, number));

    private static string Describe(string prefix, Dictionary<int, List<int>> table)
    {
        StringBuilder text = new($"{prefix} total: {table.Count}\t{table.Values.Sum(frames => frames.Count)}\n");
        text.Append("package type | package count | frames\n");
        foreach (var (number, frames) in table.OrderBy(entry => entry.Value.Count))
            text.Append($"\t{number}\t{frames.Count}\t{string.Join(',', frames)}\n");
        return text.ToString();
    }
}
