namespace VQ.TCP;

// Web requests that the network thread fetches, one in each step. An answer arrives as notification 1, which is also
// the number of the world connection's attach event, or as notification 0 after a failure.
public partial class GameSocket
{
    /// <summary>The connections neither send nor receive during a fetch, so it must not take long.</summary>
    private static readonly TimeSpan HttpsTimeLimit = TimeSpan.FromSeconds(5);

    [PerProcess]
    private static readonly Lazy<HttpClient> Https = new(() => new() { Timeout = HttpsTimeLimit });

    private readonly Queue<ModMessage> httpsRequests = new();
    private readonly CancellationTokenSource stopping = new();

    internal void QueueHttpsRequest(string url)
    {
        lock (m_SendLocker)
            httpsRequests.Enqueue(new ModMessage { StrData = url });
        queued.Set();
    }

    /// <summary>Returns false if no request was waiting.</summary>
    private bool ServeHttpsRequest()
    {
        ModMessage? request;
        lock (m_SendLocker)
            if (!httpsRequests.TryDequeue(out request))
                return false;
        AddRecievedMessage(WebAnswer(Fetch(request.StrData)));
        return true;
    }

    /// <summary>Returns the body, or null if the request fails.</summary>
    private string? Fetch(string? url)
    {
        try
        {
            using HttpRequestMessage request = new(HttpMethod.Get, url) { Content = new ByteArrayContent([]) };
            request.Content.Headers.ContentType = new("text/html");
            request.Headers.Connection.Add("keep-alive");
            using HttpResponseMessage response = Https.Value.Send(request, stopping.Token);
            using StreamReader body = new(response.EnsureSuccessStatusCode().Content.ReadAsStream());
            return body.ReadToEnd();
        }
        catch (Exception error)
        {
            if (!m_Stop)
                DebugLog.Error(error.Message);
            return null;
        }
    }
}
