using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;

namespace VQ.Manager;

/// <summary>Answers to requests for files, with a time limit for the headers and one for each read. An answer of 400 or above is an error
/// that carries its status.</summary>
internal static class FileServer
{
    private const int ConnectionsPerServer = 50;

    private static readonly HttpClient Http = new(new SocketsHttpHandler
    {
        MaxConnectionsPerServer = ConnectionsPerServer,
        AutomaticDecompression = DecompressionMethods.None,
        PooledConnectionLifetime = TimeSpan.FromMinutes(5),
        ConnectCallback = Connect,
    }) { Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>The system chooses the way; the log tells where it leads.</summary>
    private static async ValueTask<Stream> Connect(SocketsHttpConnectionContext context, CancellationToken stop)
    {
        Socket socket = new(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try { await socket.ConnectAsync(context.DnsEndPoint, stop).ConfigureAwait(false); }
        catch
        {
            socket.Dispose();
            throw;
        }
        VQ_LogManager.GetInstance().InfoFormat("[ 断点续传 ] BindIPEndPointDelegate {0} => {1}, count={2}", context.InitialRequestMessage.RequestUri, socket.RemoteEndPoint, 0);
        return new NetworkStream(socket, true);
    }

    /// <param name="from">The first byte wanted; the server may send the whole file all the same.</param>
    /// <param name="timeout">Milliseconds.</param>
    public static async Task<HttpResponseMessage> Get(string url, long from, int timeout, CancellationToken stop)
    {
        using HttpRequestMessage request = new(HttpMethod.Get, url.Contains("://") ? url : "http://" + url);
        if (from > 0) request.Headers.Range = new RangeHeaderValue(from, null);
        using CancellationTokenSource limit = CancellationTokenSource.CreateLinkedTokenSource(stop);
        limit.CancelAfter(timeout);
        HttpResponseMessage response;
        try { response = await Http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, limit.Token).ConfigureAwait(false); }
        catch (OperationCanceledException) when (!stop.IsCancellationRequested) { throw new TimeoutException($"No answer within {timeout} ms"); }
        if (response.IsSuccessStatusCode) return response;
        response.Dispose();
        throw new HttpRequestException($"HTTP {(int)response.StatusCode} {response.ReasonPhrase}", null, response.StatusCode);
    }
}
