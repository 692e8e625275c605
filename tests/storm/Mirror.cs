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
}

/// <summary>A content server that can be in a bad mood.</summary>
internal sealed class Mirror(string folder, int port, Mood mood, int newest, Action asked) : ContentServer(folder, port)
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
            default:
                await base.Answer(request, to, stop);
                return;
        }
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
