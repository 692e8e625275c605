/*
 * Answers HTTP requests for files below one folder. Accept starts a Serve task for each client,
 * which reads one request head after another and passes each to Answer until the client leaves or
 * the server ends. Answer writes only to the stream it is given, so PacedContentServer can collect
 * an answer in memory and send it on slowly. The token of end stops accepting, reading and writing
 * alike.
 */
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace SampleServer;

/// <summary>What a client asked for.</summary>
/// <param name="From">The first byte wanted; null for the whole file.</param>
public sealed record FileRequest(string Method, string Path, long? From, string Host);

/// <summary>
/// Serves the files of a folder over HTTP, whole or from a byte on, to clients that bring themselves up to date.
/// </summary>
public class ContentServer : IDisposable
{
    /// <summary>
    /// The placeholder in published settings for the address by which the client reached this server.
    /// </summary>
    public const string ThisServer = "http://this-server";
    private const int LongestHead = 16384;
    private const int BlockSize = 262144;

    private readonly TcpListener listener;
    private readonly CancellationTokenSource end = new();
    private readonly string folder;

    /// <param name="port">The port, or 0 for any free one.</param>
    public ContentServer(string folder, int port = 0)
    {
        // Without a trailing separator, so that Find can append exactly one slash.
        this.folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        listener = new(IPAddress.Loopback, port);
        listener.Start();
        _ = Accept();
    }

    /// <summary>
    /// Asks the listener, because a requested port 0 is replaced by a real one on start.
    /// </summary>
    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;
    public string Address => $"http://127.0.0.1:{Port}";

    private async Task Accept()
    {
        while (!end.IsCancellationRequested)
        {
            try
            {
                // Not awaited, so that a slow client does not hold up the next. Serve handles its
                // own connection errors.
                _ = Serve(await listener.AcceptTcpClientAsync(end.Token).ConfigureAwait(false));
            }
            catch (Exception error)
                when (error is SocketException or OperationCanceledException or ObjectDisposedException) { } // a client gave up, or the end
        }
    }

    private async Task Serve(TcpClient client)
    {
        using var _ = client;
        client.NoDelay = true;
        NetworkStream stream = client.GetStream();
        try
        {
            // A connection serves many requests, strictly in turn; a null head ends the loop and
            // closes the client.
            while (await ReadHead(stream) is { } request)
                await Answer(request, stream, end.Token);
        }
        catch (Exception error)
            when (error is IOException or OperationCanceledException or ObjectDisposedException or SocketException) { } // gone
    }

    /// <summary>Returns null if the client has disconnected or does not speak HTTP.</summary>
    private async Task<FileRequest?> ReadHead(NetworkStream stream)
    {
        byte[] head = new byte[LongestHead];
        int length = 0;
        int ends;
        // A head may arrive in several pieces, so the search for the blank line is repeated after
        // each read.
        while ((ends = head.AsSpan(0, length).IndexOf("\r\n\r\n"u8)) < 0)
        {
            // A full buffer counts as the end: a head that does not fit into 16384 bytes gets no
            // answer.
            int read = length == head.Length ? 0 : await stream.ReadAsync(head.AsMemory(length), end.Token);
            if (read == 0)
                return null;
            length += read;
        }
        string[] lines = Encoding.ASCII.GetString(head, 0, ends).Split("\r\n");
        if (lines[0].Split(' ') is not [var method, var target, _])
            return null;
        string Header(string name) =>
            lines
                .FirstOrDefault(line => line.StartsWith(name + ":", StringComparison.OrdinalIgnoreCase))
                ?[(name.Length + 1)..].Trim()
            ?? "";
        // Only the open form counts: "bytes=400-" gives 400, while "bytes=0-99", "bytes=-" or no
        // header gives null and thus the whole file.
        string range = Header("Range");
        long? from =
            range.StartsWith("bytes=")
            && range.EndsWith('-')
            && long.TryParse(range[6..^1], NumberStyles.None, CultureInfo.InvariantCulture, out long start)
                ? start
                : null;
        // The query is cut off before unescaping, so an escaped question mark stays part of the
        // name. Find sees the unescaped path.
        return new(method, Uri.UnescapeDataString(target.Split('?')[0]), from, Header("Host"));
    }

    /// <summary>Sends one whole answer.</summary>
    protected virtual async Task Answer(FileRequest request, Stream to, CancellationToken stop)
    {
        if (Find(request.Path) is not { } path)
        {
            await SendHead(to, "404 Not Found", 0, stop);
            return;
        }
        using Stream file = path.EndsWith(".yaml")
            ? Settings(path, request.Host)
            : new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete, 0);
        // A null From compares as false. A client that already has all 1000 bytes of a file asks
        // from 1000 and learns the full length here.
        if (request.From >= file.Length)
        {
            await SendHead(to, "416 Range Not Satisfiable", 0, stop, $"Content-Range: bytes */{file.Length}\r\n");
            return;
        }
        file.Position = request.From ?? 0;
        // Must be exactly what follows, since the client finds the end of the answer by it. From
        // 400 of 1000 bytes leaves 600, with the range 400-999/1000.
        long left = file.Length - file.Position;
        if (request.From is null)
            await SendHead(to, "200 OK", left, stop);
        else
            await SendHead(
                to,
                "206 Partial Content",
                left,
                stop,
                $"Content-Range: bytes {request.From}-{file.Length - 1}/{file.Length}\r\n"
            );
        if (request.Method != "HEAD")
            await file.CopyToAsync(to, BlockSize, stop);
    }

    /// <summary>
    /// Each line in more must bring its own line break; the last break in the text is the blank
    /// line that ends the head.
    /// </summary>
    protected static ValueTask SendHead(
        Stream to,
        string status,
        long length,
        CancellationToken stop,
        string more = ""
    ) =>
        to.WriteAsync(
            Encoding.ASCII.GetBytes(
                $"HTTP/1.1 {status}\r\nContent-Length: {length}\r\nAccept-Ranges: bytes\r\n{more}\r\n"
            ),
            stop
        );

    /// <summary>Returns the file for a request path, or null if the folder has no such file.</summary>
    protected string? Find(string path)
    {
        // Resolves ".." before the comparison. The slash in the prefix matters: for the folder
        // /data/site, the path /../site2/a becomes /data/site2/a and yields null.
        string file = Path.GetFullPath(folder + "/" + path.TrimStart('/'));
        return file.StartsWith(folder + "/", StringComparison.Ordinal) && File.Exists(file) ? file : null;
    }

    /// <summary>
    /// Replaces the placeholder before Answer measures the stream, so lengths and ranges count the
    /// bytes as sent.
    /// </summary>
    private static MemoryStream Settings(string path, string host) =>
        new(Encoding.UTF8.GetBytes(File.ReadAllText(path).Replace(ThisServer, "http://" + host)));

    public void Dispose()
    {
        // Comes first: Accept swallows the listener's exceptions and would keep looping if the
        // token were not yet cancelled.
        end.Cancel();
        listener.Dispose();
        GC.SuppressFinalize(this);
    }
}
