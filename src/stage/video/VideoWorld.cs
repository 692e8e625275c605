namespace Stage.Video;

/// <summary>Shows the due picture of each playing video, after audio.</summary>
internal sealed class VideoWorld : IDisposable
{
    internal void Run() { }

    public void Dispose() { }
}
