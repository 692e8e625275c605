using System.Net;
using System.Net.Http.Headers;

namespace Stage.Web;

/// <summary>One request to an http, https, file or packaged address; one that names no kind is http. Ends with an error text (empty: none), a status and a body.</summary>
public sealed class WebRequest(string address, string method = "GET") : AsyncOperation, IDisposable
{
    private static readonly HttpClient Http = new(new SocketsHttpHandler { PooledConnectionLifetime = TimeSpan.FromMinutes(5) }) { Timeout = System.Threading.Timeout.InfiniteTimeSpan };

    private readonly Dictionary<string, string> requestHeaders = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, string> responseHeaders = new(StringComparer.OrdinalIgnoreCase);
    private readonly CancellationTokenSource aborted = new();
    private long expected, received;
    private bool sent;

    public string Address { get; } = address ?? "";
    public string Method { get; } = method;
    /// <summary>Real seconds; 0: no limit.</summary>
    public int Timeout { get; set; }
    public WebForm? Form { get; set; }
    public byte[]? Body { get; set; }

    /// <summary>Never empty for a failed transport or a status of 400 and above.</summary>
    public string Error { get; private set; } = "";
    public long ResponseCode { get; private set; }
    public byte[] Data { get; private set; } = [];
    public string Text => System.Text.Encoding.UTF8.GetString(Data.AsSpan(Data.AsSpan().StartsWith("\uFEFF"u8) ? 3 : 0));
    public long DownloadedBytes => Interlocked.Read(ref received);
    public override float Progress => IsDone ? 1f : expected > 0 ? Math.Min(1f, (float)DownloadedBytes / expected) : 0f;

    public string? GetResponseHeader(string name) => responseHeaders.GetValueOrDefault(name);

    public void SetRequestHeader(string name, string value)
    {
        if ((name + value).AsSpan().ContainsAny('\r', '\n')) throw new ArgumentException("A header is one line.", nameof(value));
        requestHeaders[name] = value;
    }

    public static WebRequest Get(string address) => new(address);
    public static WebRequest Post(string address, WebForm form) => new(address, "POST") { Form = form };
    public static WebRequest Head(string address) => new(address, "HEAD");

    /// <summary>Begins; the answer arrives in a later frame at the earliest.</summary>
    public WebRequest Send()
    {
        if (sent) throw new InvalidOperationException("A request is sent once.");
        sent = true;
        StageHost host = StageHost.Current;
        int frame = host.Clock.FrameCount;
        IDisposable work = host.Work.Begin();
        _ = Task.Run(async () =>
        {
            Answer answer = await Run().ConfigureAwait(false);
            host.Queue.Post(Arrive);
            work.Dispose();

            void Arrive()
            {
                if (host.Clock.FrameCount == frame) host.Queue.Post(Arrive);
                else Finish(answer);
            }
        });
        return this;
    }

    /// <summary>Ends the request with an error, in a later frame like every other end.</summary>
    public void Abort() => aborted.Cancel();

    /// <summary>Gives up what is still on its way.</summary>
    public void Dispose() => Abort();

    private void Finish(Answer answer)
    {
        (ResponseCode, Data) = (answer.Status, answer.Data);
        Error = answer.Error ?? (answer.Status >= 400 ? $"HTTP/1.1 {answer.Status} {answer.Reason}".TrimEnd() : "");
        Complete();
    }

    private async Task<Answer> Run()
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(aborted.Token);
        if (Timeout > 0) limit.CancelAfter(TimeSpan.FromSeconds(Timeout));
        try
        {
            return IsFile ? await Read(limit.Token).ConfigureAwait(false) : await Ask(limit.Token).ConfigureAwait(false);
        }
        catch (OperationCanceledException) { return Answer.Failed(aborted.IsCancellationRequested ? "Request aborted" : "Request timeout"); }
        catch (HttpRequestException error) when (error.HttpRequestError is HttpRequestError.ConnectionError) { return Answer.Failed("Cannot connect to destination host"); }
        catch (HttpRequestException error) when (error.HttpRequestError is HttpRequestError.NameResolutionError) { return Answer.Failed("Cannot resolve destination host"); }
        catch (Exception error) { return Answer.Failed(error.Message.Length > 0 ? error.Message : error.GetType().Name); }
    }

    private bool IsFile => Address.StartsWith('/') || Address.StartsWith("file:", StringComparison.OrdinalIgnoreCase) || Address.StartsWith("jar:", StringComparison.OrdinalIgnoreCase);

    private async Task<Answer> Read(CancellationToken stop)
    {
        string path = FileAddress.Resolve(Address);
        return File.Exists(path) ? new(200, "OK", Method == "HEAD" ? [] : await File.ReadAllBytesAsync(path, stop).ConfigureAwait(false)) : new(404, "Not Found", []);
    }

    private async Task<Answer> Ask(CancellationToken stop)
    {
        using HttpRequestMessage request = new(new HttpMethod(Method), Address.Contains("://") ? Address : "http://" + Address);
        if (Form is not null || Body is not null)
        {
            request.Content = new ByteArrayContent(Form?.Data ?? Body!);
            foreach (var (name, value) in Form?.Headers ?? []) request.Content.Headers.TryAddWithoutValidation(name, value);
        }
        foreach (var (name, value) in requestHeaders)
        {
            if (request.Headers.TryAddWithoutValidation(name, value) || request.Content is null) continue;
            request.Content.Headers.Remove(name);
            request.Content.Headers.TryAddWithoutValidation(name, value);
        }

        using HttpResponseMessage response = await Http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, stop).ConfigureAwait(false);
        Keep(response.Headers);
        Keep(response.Content.Headers);
        expected = response.Content.Headers.ContentLength ?? 0;
        using Stream body = await response.Content.ReadAsStreamAsync(stop).ConfigureAwait(false);
        using MemoryStream data = new();
        byte[] part = new byte[32768];
        for (int read; (read = await body.ReadAsync(part, stop).ConfigureAwait(false)) > 0; Interlocked.Add(ref received, read)) data.Write(part, 0, read);
        return new((int)response.StatusCode, response.ReasonPhrase ?? response.StatusCode.ToString(), data.ToArray());
    }

    private void Keep(HttpHeaders headers) { foreach (var (name, values) in headers) responseHeaders[name] = string.Join(", ", values); }

    private sealed record Answer(long Status, string Reason, byte[] Data, string? Error = null)
    {
        public static Answer Failed(string error) => new(0, "", [], error);
    }
}
