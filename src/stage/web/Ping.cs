using System.Net.NetworkInformation;

namespace Stage.Web;

/// <summary>
/// An ICMP echo request, sent on construction. It never completes if it is not permitted, no ping tool exists or no
/// reply comes.
/// </summary>
public sealed class Ping : IDisposable
{
    private const int GiveUpAfter = 5000;
    private readonly CancellationTokenSource released = new();
    private volatile int time = -1;

    public Ping(string address)
    {
        Address = address;
        _ = Send();
    }

    public string Address { get; }
    public bool IsDone => time >= 0;

    /// <summary>The round-trip time in milliseconds, or -1.</summary>
    public int Time => time;

    private async Task Send()
    {
        using IDisposable work = StageHost.Current.Work.Begin();
        try
        {
            using System.Net.NetworkInformation.Ping echo = new();
            PingReply reply = await Task.Run(() =>
                    echo.SendPingAsync(
                        Address,
                        TimeSpan.FromMilliseconds(GiveUpAfter),
                        cancellationToken: released.Token
                    )
                )
                .ConfigureAwait(false);
            if (reply.Status == IPStatus.Success)
                time = (int)reply.RoundtripTime;
        }
        catch (Exception)
        { /* Stays "not done", which is all that callers ask. */
        }
    }

    public void Dispose() => released.Cancel();
}
