using System.Text;
using SampleServer;

namespace Storm;

/// <summary>What is wrong with a content server.</summary>
internal enum Mood
{
    Sound,
    Stopped,

    /// <summary>Every answer is empty, with status 200.</summary>
    Empty,
    Busy,

    /// <summary>Answers end after their first half and leave the connection open.</summary>
    Stalling,

    /// <summary>
    /// It has none of the newest update's lists, and an earlier update's copy of its files.
    /// </summary>
    Old,

    /// <summary>Its lists of the newest update end somewhere, as while they are uploaded.</summary>
    Uploading,

    /// <summary>Its settings come from a cache that has not seen the newest update.</summary>
    Stale,
}

/// <summary>A content server that can be in a bad mood.</summary>
/// <param name="cut">Which part of a list has been uploaded, from 0 to 1.</param>
internal sealed class Mirror(string folder, int port, Mood mood, int newest, double cut, Action asked)
    : ContentServer(folder, port)
{
    /// <summary>Each stalled answer costs a real second, so a server stalls only this often.</summary>
    private int stallsLeft = 4;

    protected override async Task Answer(FileRequest request, Stream to, CancellationToken stop)
    {
        asked();
        switch (mood)
        {
            case Mood.Empty:
                await SendHead(to, "200 OK", 0, stop);
                return;
            case Mood.Busy:
                await SendHead(to, "503 Service Unavailable", 0, stop);
                return;
            case Mood.Stalling when Interlocked.Decrement(ref stallsLeft) >= 0:
                using (MemoryStream whole = new())
                {
                    await base.Answer(request, whole, stop);
                    await to.WriteAsync(whole.ToArray().AsMemory(0, (int)whole.Length / 2), stop);
                    await Task.Delay(Timeout.Infinite, stop);
                }
                return;
            case Mood.Old:
                await base.Answer(request with { Path = OldPath(request.Path) }, to, stop);
                return;
            case Mood.Uploading when IsList(request.Path) && Find(request.Path) is { } list:
                string text = File.ReadAllText(list);
                int end = (int)(text.Length * cut);
                await Send(to, text[..(newest % 2 == 0 ? end : text.LastIndexOf('\n', end) + 1)], stop);
                return;
            case Mood.Stale when request.Path.EndsWith("/Application.yaml"):
                string settings = File.ReadAllText(Find(request.Path)!);
                await Send(to, Publication.OfferOnly(Math.Max(1, newest - 1), settings), stop);
                return;
            default:
                await base.Answer(request, to, stop);
                return;
        }
    }

    private static bool IsList(string path) => path.EndsWith("update.txt") || path.EndsWith("update.txt.bak");

    private static async Task Send(Stream to, string text, CancellationToken stop)
    {
        byte[] body = Encoding.UTF8.GetBytes(text);
        await SendHead(to, "200 OK", body.Length, stop);
        await to.WriteAsync(body, stop);
    }

    private string OldPath(string path)
    {
        string current = $"{Publication.Root}/{newest}/";
        if (!path.TrimStart('/').StartsWith(current))
            return path;
        string name = path.TrimStart('/')[current.Length..];
        for (int version = newest - 1; version > 0 && !name.StartsWith("update.txt"); version--)
            if (Find($"{Publication.Root}/{version}/{name}") is not null)
                return $"{Publication.Root}/{version}/{name}";
        return "none";
    }
}
