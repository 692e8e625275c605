namespace SampleServer;

/// <summary>
/// A content server throttled to be as slow as a phone's, so that a player of the sample sees the update at work.
/// </summary>
public sealed class PacedContentServer(string folder, int port) : ContentServer(folder, port)
{
    private const int BytesInPiece = 112 * 1024;
    private static readonly TimeSpan BetweenPieces = TimeSpan.FromMilliseconds(30);

    protected override async Task Answer(FileRequest request, Stream to, CancellationToken stop)
    {
        using MemoryStream answer = new();
        await base.Answer(request, answer, stop);
        foreach (byte[] piece in answer.ToArray().Chunk(BytesInPiece))
        {
            await to.WriteAsync(piece, stop);
            if (piece.Length == BytesInPiece)
                await Task.Delay(BetweenPieces, stop);
        }
    }
}
