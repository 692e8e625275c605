using System.Collections;
using Stage.Web;

namespace VQ.Manager;

/// <summary>
/// Measures the latency to a list of servers. Each distinct address is reported once; 999 means a time-out.
/// </summary>
public class VQ_PingManager : VQ_SingletonSceneObject<VQ_PingManager>
{
    private const int NoAnswer = 999;

    private Action<string, int, bool>? _callBack;
    private int _connectTime = -1;
    private int finishCount = -1;
    private int needGetPingCount = -1;

    /// <summary>Starts the measurements and cancels those of an earlier call.</summary>
    /// <param name="connectTime">Seconds that each address is given.</param>
    /// <param name="pingTime">Not used.</param>
    /// <param name="callBack">Gets the address, milliseconds, and whether it is the last.</param>
    public void CreatePing(string[] iPList, int connectTime, int pingTime, Action<string, int, bool>? callBack)
    {
        StopAllRoutines();
        string[] addresses = iPList.Distinct().ToArray();
        _callBack = callBack;
        _connectTime = connectTime;
        finishCount = 0;
        needGetPingCount = addresses.Length;
        foreach (string address in addresses)
            StartRoutine(Measure(address));
    }

    private IEnumerator Measure(string address)
    {
        using Ping ping = new(address);
        int polls = 0;
        do yield return new WaitForRealSeconds(0.1f);
        while (!ping.IsDone && ++polls <= _connectTime * 10);
        finishCount++;
        _callBack?.Invoke(address, ping.IsDone ? ping.Time : NoAnswer, finishCount == needGetPingCount);
    }

    public override void Destory()
    {
        base.Destory();
        _callBack = null;
    }
}
