using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;

namespace VQ.Manager;

/// <summary>
/// Makes HTTP requests for files, with one time-out for the headers and one for each read. Every server or network
/// failure is an <see cref="HttpRequestException"/>, with the status code if there is one.
/// </summary>
internal static class FileServer
{
    private const int ConnectionsPerServer = 50;

    private static readonly HttpClient Http = new(
        new SocketsHttpHandler
        {
            MaxConnectionsPerServer = ConnectionsPerServer,
            MaxResponseDrainSize = 0, // an answer that is left unread is not fetched
            AutomaticDecompression = DecompressionMethods.None,
            PooledConnectionLifetime = TimeSpan.FromMinutes(5),
            ConnectCallback = Connect,
        }
    )
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    /// <summary>
    /// Escapes each segment of a listed name, so that "#", "?" and "%" in it are part of the URL's path.
    /// </summary>
    public static string EscapePath(string name) =>
        string.Join('/', name.Trim().Split('/').Select(Uri.EscapeDataString));

    /// <summary>Connects to the server and logs the resolved address.</summary>
    private static async ValueTask<Stream> Connect(SocketsHttpConnectionContext context, CancellationToken stop)
    {
        Socket socket = new(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(context.DnsEndPoint, stop).ConfigureAwait(false);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
        VQ_LogManager
            .GetInstance()
            .InfoFormat(
                "[ 断点续传 ] BindIPEndPointDelegate {0} => {1}, count={2}",
                context.InitialRequestMessage.RequestUri,
                socket.RemoteEndPoint,
                0
            );
        return new NetworkStream(socket, true);
    }

    /// <summary>Returns true if the server could not be reached or did not answer in time.</summary>
    public static bool IsSilence(Exception? failure) =>
        failure
            is HttpRequestException
            {
                StatusCode: null,
                HttpRequestError: HttpRequestError.Unknown
                    or HttpRequestError.ConnectionError
                    or HttpRequestError.NameResolutionError
            };

    /// <param name="from">The first byte wanted; the server may send the whole file all the same.</param>
    /// <param name="timeout">Milliseconds.</param>
    public static async Task<HttpResponseMessage> Get(string url, long from, int timeout, CancellationToken stop)
    {
        using HttpRequestMessage request = new(HttpMethod.Get, url.Contains("://") ? url : "http://" + url);
        if (from > 0)
            request.Headers.Range = new RangeHeaderValue(from, null);
        using CancellationTokenSource limit = CancellationTokenSource.CreateLinkedTokenSource(stop);
        limit.CancelAfter(timeout);
        HttpResponseMessage response;
        try
        {
            response = await Http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, limit.Token)
                .ConfigureAwait(false);
        }
        catch (OperationCanceledException) when (!stop.IsCancellationRequested)
        {
            throw new HttpRequestException($"No answer within {timeout} ms");
        }
        if (response.IsSuccessStatusCode)
            return response;
        response.Dispose();
        throw new HttpRequestException(
            $"HTTP {(int)response.StatusCode} {response.ReasonPhrase}",
            null,
            response.StatusCode
        );
    }

    /// <summary>Reads at least one byte, or throws.</summary>
    /// <param name="limit">Cancelled on time-out. One source serves all reads of a response.</param>
    public static async ValueTask<int> Read(Stream body, Memory<byte> block, int timeout, CancellationTokenSource limit)
    {
        limit.CancelAfter(timeout);
        int read;
        try
        {
            read = await body.ReadAsync(block, limit.Token).ConfigureAwait(false);
        }
        catch (OperationCanceledException)
        {
            throw new HttpRequestException($"No data within {timeout} ms");
        }
        catch (IOException error)
        {
            throw new HttpRequestException(HttpRequestError.ResponseEnded, error.Message, error);
        }
        limit.CancelAfter(Timeout.Infinite);
        return read > 0
            ? read
            : throw new HttpRequestException(
                HttpRequestError.ResponseEnded,
                "The answer ended before the file was whole"
            );
    }
}
