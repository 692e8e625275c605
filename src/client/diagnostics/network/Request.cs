using System.Net;

namespace VQ.Net.HTTP;

/// <summary>One HTTP/1.1 request that runs on the thread pool, accepts gzip and caches nothing.</summary>
/// <param name="completed">
/// Called once, on a pool thread. The response is null if no attempt got one; <see cref="Failure"/> then tells why.
/// </param>
public class Request(string method, string uri, Action<Request, Response?>? completed)
{
    private const int MaximumRetryCount = 8;

    /// <summary>This client adds the header "Accept-Encoding: gzip" to each request.</summary>
    private static readonly HttpClient Http = new(
        new SocketsHttpHandler { AutomaticDecompression = DecompressionMethods.GZip }
    )
    {
        Timeout = TimeSpan.FromSeconds(10),
    };

    private readonly HttpMethod method = new(method);
    private readonly Uri uri = new(uri);

    public Exception? Failure { get; private set; }

    /// <summary>
    /// Call it on the main thread. A broken connection is retried, but an error status is a response.
    /// </summary>
    public void Send()
    {
        IDisposable work = StageHost.Current.Work.Begin();
        CancellationToken ending = StageHost.Current.Ending;
        Task.Run(async () =>
        {
            using (work)
            {
                Response? response = await Fetch(ending);
                if (!ending.IsCancellationRequested)
                    DebugLog.Guard(() => completed?.Invoke(this, response));
            }
        });
    }

    private async Task<Response?> Fetch(CancellationToken ending)
    {
        for (int retries = 0; ; retries++)
        {
            try
            {
                using HttpRequestMessage request = new(method, uri) { Version = HttpVersion.Version11 };
                using HttpResponseMessage response = await Http.SendAsync(request, ending);
                return new((int)response.StatusCode, await response.Content.ReadAsByteArrayAsync(ending));
            }
            catch (Exception error) when (retries == MaximumRetryCount || error is not HttpRequestException)
            {
                Failure = error;
                return null;
            }
            catch (HttpRequestException) { } // the next turn tries again
        }
    }
}
