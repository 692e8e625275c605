namespace Stage.Web;

public enum WebResult
{
    InProgress,
    Success,
    NetworkError,
    HttpError,
}

/// <summary>
/// One request to an http, https, file or packaged address; an address without a scheme is http. Its result is an error
/// text (empty on success), a status and a body.
/// </summary>
public sealed class WebRequest(string address, string method = WebRequest.MethodGet) : AsyncOperation, IDisposable
{
    public const string MethodGet = "GET";
    public const string MethodPost = "POST";
    public const string MethodPut = "PUT";
    public const string MethodHead = "HEAD";
    public const string MethodDelete = "DELETE";

    private static readonly HttpClient Http = new(
        new SocketsHttpHandler { PooledConnectionLifetime = TimeSpan.FromMinutes(5) }
    )
    {
        Timeout = System.Threading.Timeout.InfiniteTimeSpan,
    };

    private readonly Dictionary<string, string> requestHeaders = new(StringComparer.OrdinalIgnoreCase);
    private readonly CancellationTokenSource aborted = new();
    private Answer answer = new(0, "", []);
    private long expected;
    private long received;
    private bool sent;

    public string Address { get; } = address ?? "";
    public string Method { get; } = method;

    /// <summary>The time-out in seconds of real time, or 0 for no limit.</summary>
    public int Timeout { get; set; }
    public WebForm? Form { get; set; }
    public byte[]? Body { get; set; }

    public WebResult Result =>
        !IsDone ? WebResult.InProgress
        : IsNetworkError ? WebResult.NetworkError
        : IsHttpError ? WebResult.HttpError
        : WebResult.Success;

    /// <summary>True if no complete response arrived.</summary>
    public bool IsNetworkError => answer.Error is not null;

    /// <summary>True if the response has a status of 400 or above.</summary>
    public bool IsHttpError => ResponseCode >= 400;

    /// <summary>The error message. It is never empty after a network or HTTP error.</summary>
    public string Error => answer.Error ?? (IsHttpError ? $"HTTP/1.1 {ResponseCode} {answer.Reason}".TrimEnd() : "");
    public int ResponseCode => answer.Status;
    public byte[] Data => answer.Data;
    public string Text => TextAsset.Decode(Data);
    public long DownloadedBytes => Interlocked.Read(ref received);
    public override float Progress =>
        IsDone ? 1f
        : expected > 0 ? Math.Min(1f, (float)DownloadedBytes / expected)
        : 0f;

    /// <summary>The status line of an HTTP response counts as the header "STATUS".</summary>
    public string? GetResponseHeader(string name) => answer.Headers.GetValueOrDefault(name);

    public Dictionary<string, string> GetResponseHeaders() => new(answer.Headers, answer.Headers.Comparer);

    public string? GetRequestHeader(string name) => requestHeaders.GetValueOrDefault(name);

    public void SetRequestHeader(string name, string value)
    {
        if ((name + value).AsSpan().ContainsAny('\r', '\n'))
            throw new ArgumentException("A header is one line.", nameof(value));
        requestHeaders[name] = value;
    }

    public static WebRequest Get(string address) => new(address);

    public static WebRequest Post(string address, WebForm form) => new(address, MethodPost) { Form = form };

    public static WebRequest Post(string address, byte[] body) => new(address, MethodPost) { Body = body };

    public static WebRequest Put(string address, byte[] body) => new(address, MethodPut) { Body = body };

    public static WebRequest Head(string address) => new(address, MethodHead);

    public static WebRequest Delete(string address) => new(address, MethodDelete);

    /// <summary>Escapes a value for a query string.</summary>
    public static string EscapeUrl(string text) => Uri.EscapeDataString(text);

    public static string UnescapeUrl(string text) => Uri.UnescapeDataString(text.Replace('+', ' '));

    /// <summary>Sends the request with its current settings. It never completes in the same frame.</summary>
    public WebRequest Send()
    {
        if (sent)
            throw new InvalidOperationException("A request is sent once.");
        sent = true;
        Dictionary<string, string> headers = new(Form?.Headers ?? [], StringComparer.OrdinalIgnoreCase);
        foreach (var (name, value) in requestHeaders)
            headers[name] = value;
        byte[]? body = Form?.Data ?? Body;
        _ = Run(StageHost.Current, stop => IsFile ? Read(stop) : Ask(headers, body, stop));
        return this;
    }

    /// <summary>Cancels the request. It completes with an error in a later frame.</summary>
    public void Abort() => aborted.Cancel();

    /// <summary>Aborts the request if it is still running.</summary>
    public void Dispose() => Abort();

    private async Task Run(StageHost host, Func<CancellationToken, Task<Answer>> fetch)
    {
        int frame = host.Clock.FrameCount;
        using IDisposable work = host.Work.Begin();
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(aborted.Token, host.Ending);
        if (Timeout > 0)
            limit.CancelAfter((int)Math.Min(Timeout * 1000L, int.MaxValue));
        Answer got;
        try
        {
            got = await Task.Run(() => fetch(limit.Token)).ConfigureAwait(false);
        }
        catch (Exception error)
        {
            got = Answer.Failed(Describe(error));
        }
        host.Queue.Post(Arrive);

        void Arrive()
        {
            if (host.Clock.FrameCount == frame)
            {
                host.Queue.Post(Arrive);
                return;
            }
            answer = aborted.IsCancellationRequested ? Answer.Failed("Request aborted") : got;
            Complete();
        }
    }

    private static string Describe(Exception error) =>
        error switch
        {
            OperationCanceledException => "Request timeout",
            HttpRequestException { HttpRequestError: HttpRequestError.ConnectionError } =>
                "Cannot connect to destination host",
            HttpRequestException { HttpRequestError: HttpRequestError.NameResolutionError } =>
                "Cannot resolve destination host",
            _ => error.Message.Length > 0 ? error.Message : error.GetType().Name,
        };

    private bool IsFile =>
        Address.StartsWith('/')
        || Address.StartsWith("file:", StringComparison.OrdinalIgnoreCase)
        || Address.StartsWith("jar:", StringComparison.OrdinalIgnoreCase);

    private async Task<Answer> Read(CancellationToken stop)
    {
        string path = FileAddress.Resolve(Address);
        if (!File.Exists(path))
            return new(404, "Not Found", []);
        byte[] data = Method == MethodHead ? [] : await File.ReadAllBytesAsync(path, stop).ConfigureAwait(false);
        Interlocked.Add(ref received, data.Length);
        return new(200, "OK", data);
    }

    private async Task<Answer> Ask(Dictionary<string, string> headers, byte[]? body, CancellationToken stop)
    {
        using HttpRequestMessage request = new(
            new HttpMethod(Method),
            Address.Contains("://") ? Address : "http://" + Address
        );
        if (body is not null)
            request.Content = new ByteArrayContent(body);
        foreach (var (name, value) in headers)
            if (!request.Headers.TryAddWithoutValidation(name, value))
                request.Content?.Headers.TryAddWithoutValidation(name, value);

        using HttpResponseMessage response = await Http.SendAsync(
                request,
                HttpCompletionOption.ResponseHeadersRead,
                stop
            )
            .ConfigureAwait(false);
        expected = response.Content.Headers.ContentLength ?? 0;
        using Stream stream = await response.Content.ReadAsStreamAsync(stop).ConfigureAwait(false);
        using MemoryStream data = new();
        byte[] part = new byte[32768];
        for (
            int read;
            (read = await stream.ReadAsync(part, stop).ConfigureAwait(false)) > 0;
            Interlocked.Add(ref received, read)
        )
            data.Write(part, 0, read);
        Answer got = new(
            (int)response.StatusCode,
            response.ReasonPhrase ?? response.StatusCode.ToString(),
            data.ToArray()
        );
        foreach (var (name, values) in response.Headers.Concat(response.Content.Headers))
            got.Headers[name] = string.Join(", ", values);
        got.Headers.TryAdd("STATUS", $"HTTP/{response.Version} {got.Status} {got.Reason}");
        return got;
    }

    private sealed record Answer(int Status, string Reason, byte[] Data, string? Error = null)
    {
        public Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);

        public static Answer Failed(string error) => new(0, "", [], error);
    }
}
