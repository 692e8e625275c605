/*
 * Runs the image download manager against a small HTTP server in the same process. It covers
 * answers that come out of order, bad answers and the cache on disk. A test sends paths through
 * Request and steps frames until a picture is shown or a cache file appears. The server answers on
 * background tasks, notes each request in a queue and holds slow answers back until the test lets
 * them go.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Stage;
using Stage.UI;

namespace Client.Tests;

/// <summary>
/// Downloads from a loopback server. A path is a behaviour and a width, such as /slow/8; the width identifies the
/// picture.
/// </summary>
public sealed class ImageCacheTests : ControlTest
{
    /// <summary>
    /// Port 0 lets the system choose a free port, which Request reads from the started listener.
    /// </summary>
    private readonly TcpListener server = new(IPAddress.Loopback, 0);
    private readonly ConcurrentQueue<string> requests = new();
    /// <summary>
    /// One gate for all slow answers. Once it is open, later slow requests are answered at once.
    /// </summary>
    private readonly TaskCompletionSource slowMayAnswer = new();
    private readonly Dictionary<string, byte[]> pictures = [];
    private readonly Image image;

    public ImageCacheTests()
    {
        image = Control<Image>(0, 0, 64, 64);
        foreach (int width in new[] { 8, 16 })
        {
            Texture2D noise = new(width, 64);
            // The seed is the width, so each picture has the same bytes in every run.
            new Random(width).NextBytes(System.Runtime.InteropServices.MemoryMarshal.AsBytes(noise.Raw));
            pictures[$"{width}"] = width == 8 ? noise.EncodeToJpg() : noise.EncodeToPng();
        }
        server.Start();
        _ = Task.Run(async () =>
        {
            while (true)
                _ = Serve(await server.AcceptTcpClientAsync());
        });
    }

    private async Task Serve(TcpClient client)
    {
        using NetworkStream stream = client.GetStream();
        using StreamReader head = new(stream);
        // "GET /slow/8 HTTP/1.1" has "/slow/8" as its second word, which splits into an empty
        // part, "slow" and "8". The behaviour is thus at index 1 and the width at index 2.
        string[] path = (await head.ReadLineAsync())!.Split(' ')[1].Split('/');
        while (await head.ReadLineAsync() is { Length: > 0 }) { }
        requests.Enqueue(path[1]);
        if (path[1] == "slow")
            await slowMayAnswer.Task;
        byte[] body = path[1] == "html" ? [.. "<html>Please log in</html>"u8] : pictures[path[2]];
        // Without a length, the closing of the connection is the only end of the body, so the
        // header cannot reveal that half is missing.
        string length = path[1] == "cut-without-length" ? "" : $"Content-Length: {body.Length}\r\n";
        string status = path[1] == "missing" ? "404 Not Found" : "200 OK";
        await stream.WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 {status}\r\nConnection: close\r\n{length}\r\n"));
        await stream.WriteAsync(path[1].StartsWith("cut") ? body[..(body.Length / 2)] : body);
    }

    private static VQ_AsyncImageDownloadManager Manager => VQ_AsyncImageDownloadManager.Instance;
    private static string[] CacheFiles => Directory.GetFiles(Manager.path);
    private int ShownWidth => image.Sprite == null ? 0 : image.Sprite.Texture.Width;

    private void Request(string path) => Manager.SetAsyncImage($"http://{server.LocalEndpoint}/{path}", image);

    /// <summary>
    /// Destroys the manager at once, so the next use has to start from the files. Clearing the
    /// sprite makes sure that a width seen later comes from the second load.
    /// </summary>
    private void Restart()
    {
        StageObject.DestroyNow(Manager.Owner);
        image.Sprite = null;
    }

    [Fact]
    public void A_slow_older_picture_is_cached_but_does_not_fill_a_recycled_cell()
    {
        Request("slow/8");
        Request("ok/16");
        StepUntil(() => ShownWidth == 16, "the newer picture");
        slowMayAnswer.SetResult();
        // The second cache file is the sign that the late answer was handled. Without this wait,
        // the next assertion could pass too early.
        StepUntil(() => CacheFiles.Length == 2, "the older picture");
        Assert.Equal(16, ShownWidth);
        Request("slow/8");
        // No frame is stepped after the request, so the picture must come from memory.
        Assert.Equal(8, ShownWidth);
    }

    [Fact]
    public void A_picture_from_memory_is_not_replaced_by_an_older_request()
    {
        Request("ok/16");
        StepUntil(() => ShownWidth == 16, "the first picture");
        Request("slow/8");
        // This picture is shown from memory without a new download, and still has to outdate the
        // slow request before it.
        Request("ok/16");
        slowMayAnswer.SetResult();
        StepUntil(() => CacheFiles.Length == 2, "the older picture");
        Assert.Equal(16, ShownWidth);
    }

    [Theory]
    [InlineData("cut/16")]
    [InlineData("cut-without-length/16")]
    [InlineData("html/16")]
    [InlineData("missing/16")]
    public void A_bad_answer_changes_nothing_and_is_requested_again(string path)
    {
        StepUntil(
            () =>
            {
                // Asks again at each step. Three requests at the server show that a failed answer
                // does not block later ones.
                Request(path);
                return requests.Count >= 3;
            },
            "the retries"
        );
        Frames(5);
        Assert.Equal((0, 0), (ShownWidth, CacheFiles.Length));
        Assert.Empty(Log);
    }

    [Theory]
    [InlineData(1.0, 1)] // intact, so the network is not used again
    [InlineData(0.5, 2)]
    [InlineData(0.0, 2)]
    public void The_disk_cache_outlives_a_restart_and_a_damaged_file_heals(double keptFraction, int downloads)
    {
        Request("ok/8");
        StepUntil(() => ShownWidth == 8, "the download");
        string file = Assert.Single(CacheFiles);
        byte[] png = File.ReadAllBytes(file);
        // The server sends width 8 as a JPEG, but the cache file must be a PNG, whose bytes 1 to 3
        // spell its name.
        Assert.Equal("PNG"u8, png.AsSpan(1, 3));
        File.WriteAllBytes(file, png[..(int)(png.Length * keptFraction)]);

        Restart();
        Request("ok/8");
        StepUntil(() => ShownWidth == 8, "the second load");
        Assert.Equal(downloads, requests.Count);
        // A file cut to half or to nothing must be written again with the same bytes as before.
        Assert.Equal(png, File.ReadAllBytes(file));
    }

    [Fact]
    public void Cache_files_are_named_by_a_fixed_hash_of_the_address()
    {
        // Puts a picture under the name expected for "abc". That text is no address of the server,
        // so only this file can supply the width 16.
        File.WriteAllBytes(Manager.path + "1099313834.txt", pictures["16"]);
        Manager.SetAsyncImage("abc", image);
        StepUntil(() => ShownWidth == 16, "the cached picture");
    }

    public override void Dispose()
    {
        // Lets waiting answers finish. The Try form is needed because some tests have opened the
        // gate already, and SetResult would then throw.
        slowMayAnswer.TrySetResult();
        base.Dispose();
        server.Dispose();
    }
}
