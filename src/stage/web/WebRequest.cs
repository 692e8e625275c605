using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.IO.Compression;
using System.Net;

namespace Stage.Web;

public enum WebResult
{
    InProgress,
    Success,
    NetworkError,
    HttpError,
}

/// <summary>
/// One request to an http, https, file or packaged address; an address without a scheme is http. Files can only be read.
/// Its result is an error text (empty on success), a status and a body.
/// </summary>
public sealed class WebRequest(string address, string method = WebRequest.MethodGet) : AsyncOperation, IDisposable
{
    public const string MethodGet = "GET";
    public const string MethodPost = "POST";
    public const string MethodPut = "PUT";
    public const string MethodHead = "HEAD";
    public const string MethodDelete = "DELETE";

    /// <summary>In bytes a second. A connection that delivers less counts as idle, or a response might never end.</summary>
    private const long SlowestRate = 1024;

    /// <summary>The clients by the number of redirects that they follow.</summary>
    [PerProcess]
    private static readonly ConcurrentDictionary<int, HttpClient> Clients = new();

    private readonly Dictionary<string, string> requestHeaders = new(StringComparer.OrdinalIgnoreCase);
    private readonly CancellationTokenSource aborted = new();
    private Answer answer = new(0, "", []);
    private long expected;
    private long received;
    private long uploaded;
    private long uploadSize;
    private long movedWhileWaiting;
    private CancellationTokenSource? idle;
    private bool sent;

    public string Address { get; } = address ?? "";
    public string Method { get; } = method;

    /// <summary>The time-out of the whole request in seconds of real time, or 0 for no limit.</summary>
    public int Timeout { get; set; }

    /// <summary>
    /// The time-out in seconds of real time for a connection that delivers nothing, or almost nothing. A large response
    /// on a slow line may take longer. 0 means no limit.
    /// </summary>
    public int IdleTimeout { get; set; }

    /// <summary>How many redirects are followed. One more is an HTTP error.</summary>
    public int RedirectLimit
    {
        get;
        set => field = Math.Max(value, 0);
    } = 50;
    public WebForm? Form { get; set; }
    public byte[]? Body { get; set; }

    public WebResult Result =>
        !IsDone ? WebResult.InProgress
        : IsNetworkError ? WebResult.NetworkError
        : IsHttpError ? WebResult.HttpError
        : WebResult.Success;

    /// <summary>True if no complete response arrived.</summary>
    public bool IsNetworkError => answer.Error is not null;

    /// <summary>
    /// True if the response has a status of 400 or above, or is a redirect that was not followed: one too many, or from
    /// https to http.
    /// </summary>
    public bool IsHttpError => ResponseCode >= 300 && ResponseCode != (int)HttpStatusCode.NotModified;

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

    public long UploadedBytes => Interlocked.Read(ref uploaded);

    /// <summary>How much of the request's own body has been sent, from 0 to 1.</summary>
    public float UploadProgress =>
        IsDone ? 1f
        : uploadSize > 0 ? (float)UploadedBytes / uploadSize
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
        CancelAfter(limit, Timeout);
        using var patient = idle = CancellationTokenSource.CreateLinkedTokenSource(limit.Token);
        CancelAfter(patient, IdleTimeout);
        Answer got;
        try
        {
            got = await Task.Run(() => fetch(patient.Token)).ConfigureAwait(false);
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

    private static void CancelAfter(CancellationTokenSource source, int seconds)
    {
        if (seconds > 0)
            source.CancelAfter((int)Math.Min(seconds * 1000L, int.MaxValue));
    }

    /// <summary>Restarts the idle time-out once enough bytes have been sent or received.</summary>
    private void CountMoved(int bytes)
    {
        movedWhileWaiting += bytes;
        if (movedWhileWaiting < IdleTimeout * SlowestRate)
            return;
        movedWhileWaiting = 0;
        CancelAfter(idle!, IdleTimeout);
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
        if (Method is not (MethodGet or MethodHead))
            return new(405, "Method Not Allowed", []);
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
            request.Content = new Upload(this, body);
        foreach (var (name, value) in headers)
            if (!request.Headers.TryAddWithoutValidation(name, value))
                request.Content?.Headers.TryAddWithoutValidation(name, value);

        using HttpResponseMessage response = await Clients
            .GetOrAdd(RedirectLimit, ClientFor)
            .SendAsync(request, HttpCompletionOption.ResponseHeadersRead, stop)
            .ConfigureAwait(false);
        expected = response.Content.Headers.ContentLength ?? 0;
        using Stream stream = await response.Content.ReadAsStreamAsync(stop).ConfigureAwait(false);
        using MemoryStream data = new();
        byte[] part = new byte[32768];
        for (int read; (read = await stream.ReadAsync(part, stop).ConfigureAwait(false)) > 0; CountMoved(read))
        {
            data.Write(part, 0, read);
            Interlocked.Add(ref received, read);
        }
        Answer got = new(
            (int)response.StatusCode,
            response.ReasonPhrase ?? response.StatusCode.ToString(),
            Unpack(data, response.Content.Headers.ContentEncoding)
        );
        foreach (var (name, values) in response.Headers.Concat(response.Content.Headers))
            got.Headers[name] = string.Join(", ", values);
        got.Headers.TryAdd("STATUS", $"HTTP/{response.Version} {got.Status} {got.Reason}");
        return got;
    }

    private static HttpClient ClientFor(int redirects)
    {
        SocketsHttpHandler handler = new()
        {
            PooledConnectionLifetime = TimeSpan.FromMinutes(5),
            AllowAutoRedirect = redirects > 0,
            MaxAutomaticRedirections = Math.Max(redirects, 1),
        };
        return new(handler) { Timeout = System.Threading.Timeout.InfiniteTimeSpan };
    }

    /// <summary>
    /// The HTTP client could do this itself, but would then hide the response's length and so its progress.
    /// </summary>
    private static byte[] Unpack(MemoryStream body, ICollection<string> encodings)
    {
        if (body.Length == 0 || encodings.Count == 0)
            return body.ToArray();
        body.Position = 0;
        Stream stream = body;
        foreach (string encoding in encodings.Reverse())
            stream = encoding.ToLowerInvariant() switch
            {
                "gzip" or "x-gzip" => new GZipStream(stream, CompressionMode.Decompress),
                "deflate" => new ZLibStream(stream, CompressionMode.Decompress),
                "br" => new BrotliStream(stream, CompressionMode.Decompress),
                _ => stream,
            };
        using MemoryStream plain = new();
        stream.CopyTo(plain);
        if (encodings.Count == 1 && stream is GZipStream && IsCut(body, plain.Length))
            throw new InvalidDataException("The response ended prematurely.");
        return plain.ToArray();
    }

    /// <summary>
    /// A gzip stream unpacks what there is and reports no missing end. That end is the length of the last part.
    /// </summary>
    private static bool IsCut(MemoryStream gzip, long plainLength) =>
        gzip.Length < 4
        || BinaryPrimitives.ReadUInt32LittleEndian(gzip.GetBuffer().AsSpan((int)gzip.Length - 4)) > plainLength;

    /// <summary>A body that counts what has been sent. After some redirects it is sent once more.</summary>
    private sealed class Upload(WebRequest request, byte[] body) : HttpContent
    {
        private const int PieceSize = 32768;

        protected override bool TryComputeLength(out long length)
        {
            length = body.Length;
            return true;
        }

        protected override Task SerializeToStreamAsync(Stream stream, TransportContext? context) =>
            SerializeToStreamAsync(stream, context, CancellationToken.None);

        protected override async Task SerializeToStreamAsync(
            Stream stream,
            TransportContext? context,
            CancellationToken stop
        )
        {
            request.uploadSize = body.Length;
            Interlocked.Exchange(ref request.uploaded, 0);
            for (int at = 0; at < body.Length; at += PieceSize)
            {
                int size = Math.Min(PieceSize, body.Length - at);
                await stream.WriteAsync(body.AsMemory(at, size), stop).ConfigureAwait(false);
                Interlocked.Add(ref request.uploaded, size);
                request.CountMoved(size);
            }
        }
    }

    private sealed record Answer(int Status, string Reason, byte[] Data, string? Error = null)
    {
        public Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);

        public static Answer Failed(string error) => new(0, "", [], error);
    }
}
