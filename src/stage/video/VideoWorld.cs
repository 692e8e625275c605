namespace Stage.Video;

/// <summary>Advances every open video once a frame, after audio, whose position decides which picture is due.</summary>
internal sealed class VideoWorld : IDisposable
{
    private readonly List<VideoComponent> open = [];
    private readonly List<VideoComponent> advancing = [];

    public void Add(VideoComponent player) => open.Add(player);

    public void Remove(VideoComponent player) => open.Remove(player);

    internal void Run()
    {
        advancing.AddRange(open); // a copy, because event handlers may open and close videos
        foreach (VideoComponent player in advancing)
            player.Guard(static component => ((VideoComponent)component).Advance());
        advancing.Clear();
    }

    public void Dispose()
    {
        foreach (VideoComponent player in open.ToArray())
            player.Released();
    }
}
