using System.Net.NetworkInformation;

namespace Stage.Web;

/// <summary>An ICMP echo to an address, sent at once. No right, no tool or no answer all count as "not done".</summary>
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

    /// <summary>Milliseconds, or -1.</summary>
    public int Time => time;

    private async Task Send()
    {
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
