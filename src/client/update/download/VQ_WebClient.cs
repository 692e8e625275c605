using System.Net;
using System.Net.Sockets;

namespace VQ.Net.HTTP;

#pragma warning disable SYSLIB0014 // newer clients have no events for the progress and the end of a download

/// <summary>
/// A web client with a time limit for each request, and two checks whether a server answers. The update has a client of
/// its own.
/// </summary>
/// <param name="timeout">Milliseconds.</param>
public class VQ_WebClient(int timeout) : WebClient
{
    private const int ConnectionsPerHost = 10;

    private static readonly HttpClient Probe = new() { Timeout = Timeout.InfiniteTimeSpan };

    public VQ_WebClient()
        : this(0) { }

    public int TimeOut { get; set; } = timeout;

    protected override WebRequest GetWebRequest(Uri address)
    {
        WebRequest request = base.GetWebRequest(address);
        request.Timeout = TimeOut;
        if (request is HttpWebRequest http)
            http.ServicePoint.ConnectionLimit = ConnectionsPerHost;
        return request;
    }

    /// <summary>
    /// Returns true if the server answers a HEAD request with 200. Blocks for up to twice the time-out.
    /// </summary>
    public static bool IsUrlAlive(string url, int timeoutSeconds) =>
        Answers(() =>
        {
            Uri address = new(url);
            if (!IsDomainAlive(address.DnsSafeHost, address.Port, timeoutSeconds))
                return false;
            using CancellationTokenSource limit = new(TimeSpan.FromSeconds(timeoutSeconds));
            using HttpRequestMessage request = new(HttpMethod.Head, address);
            using HttpResponseMessage response = Probe.Send(request, limit.Token);
            return response.StatusCode == HttpStatusCode.OK;
        });

    /// <summary>Returns true if the host accepts a connection. Blocks for up to the time-out.</summary>
    public static bool IsDomainAlive(string ip, int port, int timeoutSeconds) =>
        Answers(() =>
        {
            using TcpClient client = new();
            return client.ConnectAsync(ip, port).Wait(TimeSpan.FromSeconds(timeoutSeconds));
        });

    private static bool Answers(Func<bool> ask)
    {
        try
        {
            return ask();
        }
        catch (Exception)
        {
            return false;
        }
    }
}
