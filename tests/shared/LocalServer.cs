/*
 * Answers HTTP requests inside the test process, so that client code can be tested against a real
 * socket. The constructor picks a port and starts a loop that hands each request to a task of its
 * own; Serve records the request, asks the test's function and sends the packed text. Answers can
 * therefore run at the same time, and the function must bear that. Disposing the listener ends the
 * loop.
 */
using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Tests;

/// <summary>
/// A web server on a free loopback port. The test's own function answers each request with a status and a text. It may
/// set the headers of <see cref="Request.Response"/>; a "Content-Encoding" compresses the text.
/// </summary>
public sealed class LocalServer : IDisposable
{
    /// <summary>
    /// Path is the raw URL, so it includes any query string.
    /// </summary>
    public sealed record Request(
        string Method,
        string Path,
        IReadOnlyDictionary<string, string> Headers,
        string Body,
        HttpListenerResponse Response
    );

    private readonly HttpListener listener = new();
    /// <summary>
    /// Serve adds under a lock on this list; take the same lock to read it while requests may still
    /// arrive.
    /// </summary>
    public List<Request> Requests { get; } = [];
    public string Address { get; }

    public LocalServer(Func<Request, (int Status, string Text)> answer)
    {
        // Port 0 lets the system choose a free port, which a listener prefix cannot do. The probe
        // must be closed before the real listener takes the port.
        using (TcpListener free = new(IPAddress.Loopback, 0))
        {
            free.Start();
            Address = $"http://127.0.0.1:{((IPEndPoint)free.LocalEndpoint).Port}/";
        }
        listener.Prefixes.Add(Address);
        listener.Start();
        _ = Task.Run(async () =>
        {
            while (listener.IsListening)
            {
                HttpListenerContext context;
                try
                {
                    context = await listener.GetContextAsync();
                }
                catch (Exception)
                {
                    // Disposing the listener makes the pending wait throw, which is the normal way
                    // out of the loop.
                    return;
                }
                _ = Task.Run(() => Serve(context, answer));
            }
        });
    }

    private void Serve(HttpListenerContext context, Func<Request, (int, string)> answer)
    {
        try
        {
            using StreamReader body = new(context.Request.InputStream, Encoding.UTF8);
            Request request = new(
                context.Request.HttpMethod,
                context.Request.RawUrl!,
                context.Request.Headers.AllKeys.ToDictionary(k => k!, k => context.Request.Headers[k]!),
                body.ReadToEnd(),
                context.Response
            );
            // Recorded before the answer is made, so a client that has its response finds its
            // request here.
            lock (Requests)
                Requests.Add(request);
            var (status, text) = answer(request);
            context.Response.StatusCode = status;
            byte[] bytes = Encoding.UTF8.GetBytes(text);
            // Close sends status and headers, so both must be set by now. The encoding is read
            // only after the answer, which may have set it.
            context.Response.Close(Pack(bytes, context.Response.Headers["Content-Encoding"]), false);
        }
        catch (Exception)
        { /* The client went away, or the test is over. */
        }
    }

    /// <summary>
    /// With null or an unknown encoding the bytes come back unchanged. HTTP's "deflate" means the
    /// zlib format, hence ZLibStream.
    /// </summary>
    public static byte[] Pack(byte[] bytes, string? encoding)
    {
        using MemoryStream packed = new();
        // The compressor writes its last bytes when disposed, so this must end before ToArray,
        // which still works on the closed stream.
        using (
            Stream to = encoding switch
            {
                "gzip" => new GZipStream(packed, CompressionMode.Compress),
                "deflate" => new ZLibStream(packed, CompressionMode.Compress),
                "br" => new BrotliStream(packed, CompressionMode.Compress),
                _ => packed,
            }
        )
            to.Write(bytes);
        return packed.ToArray();
    }

    public void Dispose() => ((IDisposable)listener).Dispose();
}
