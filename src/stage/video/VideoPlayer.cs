namespace Stage;

/// <summary>Plays a video file into a render texture when code tells it to. A video that fails is logged.</summary>
public sealed class VideoPlayer : VideoComponent
{
    /// <summary>The path or file URL of the video.</summary>
    public string? Url { get; set; } = "";

    /// <summary>The picture is stretched over this texture.</summary>
    [NotAuthored]
    public RenderTexture? TargetTexture { get; set; }

    /// <summary>Raised when the first picture is decoded, so that <see cref="Play"/> starts without a delay.</summary>
    public event Action<VideoPlayer>? PrepareCompleted;

    /// <summary>Opens <see cref="Url"/> in place of the current video.</summary>
    public void Prepare() => Open(FileAddress.Resolve(Url ?? ""));

    /// <summary>Prepares the video first if necessary.</summary>
    public void Play()
    {
        if (!IsOpen)
            Prepare();
        PlayWhenPrepared();
    }

    public void Stop() => Close();

    private protected override void WhenPrepared() =>
        Listeners.Raise(PrepareCompleted, this, static (listener, player) => listener(player));

    private protected override void WhenPictureChanged(Texture2D picture)
    {
        if (TargetTexture == null)
            return;
        RenderTexture? active = RenderTexture.Active;
        StageHost.Current.Graphics.Blit(picture, TargetTexture);
        RenderTexture.Active = active;
    }
}
