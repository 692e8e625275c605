using Stage.UI;

namespace Stage;

/// <summary>The events of a <see cref="MediaPlayer"/>. Scripts know these by their numbers.</summary>
public enum MediaEvent
{
    MetaDataReady,
    ReadyToPlay,
    Started,
    FirstFrameReady,
    FinishedPlaying,
    Closing,
    Error,
    SubtitleChange,
    Stalled,
    Unstalled,
    ResolutionChanged,
    StartedSeeking,
    FinishedSeeking,
    StartedBuffering,
    FinishedBuffering,
    PropertiesChanged,
    PlaylistItemChanged,
    PlaylistFinished,
    TextTracksChanged,
}

/// <summary>The folder that a <see cref="MediaPlayer"/>'s path is relative to.</summary>
public enum MediaLocation
{
    PersistentData,
    PackagedFiles,
}

/// <summary>
/// Plays a video while it is enabled and reports its progress as events. If its object has a raw image, it shows the
/// picture there, centred in the parent's rectangle and with its aspect ratio kept.
/// </summary>
public sealed class MediaPlayer : VideoComponent
{
    /// <summary>The error code of a video that is missing or cannot be decoded.</summary>
    public const int LoadFailed = 100;

    private bool hasShownPicture;

    public MediaLocation Location { get; set; }

    /// <summary>The video's path inside <see cref="Location"/>. While it is empty, nothing is played.</summary>
    public string? Path { get; set; } = "";

    /// <summary>
    /// Whether the picture covers the parent's rectangle and overflows it, rather than fitting inside.
    /// </summary>
    public bool CoversParent { get; set; }
    public bool FileExists => File.Exists(FullPath);

    /// <summary>Passes the player, the event, and an error code that is 0 unless the event is an error.</summary>
    public event Action<MediaPlayer, MediaEvent, int>? Events;

    private string? FullPath =>
        FileAddress.Within(
            Location == MediaLocation.PackagedFiles ? Application.PackagedFilesPath : Application.PersistentDataPath,
            Path ?? ""
        );

    /// <summary>Opens <see cref="Path"/> and plays it from the beginning.</summary>
    public void Play()
    {
        if (string.IsNullOrEmpty(Path))
            return;
        hasShownPicture = false;
        Open(FullPath ?? "");
        PlayWhenPrepared();
    }

    public void Stop()
    {
        bool wasOpen = IsOpen;
        Close();
        Show(null);
        if (wasOpen)
            Raise(MediaEvent.Closing);
    }

    // The first play waits for the start hook, so that the other components of the object can subscribe in theirs.
    protected internal override void WhenStarted() => Play();

    protected override void WhenEnabled()
    {
        Show(null);
        if (HasStarted)
            Play();
    }

    protected override void WhenDisabled() => Stop();

    private protected override void WhenPrepared()
    {
        foreach (MediaEvent kind in new[] { MediaEvent.MetaDataReady, MediaEvent.ReadyToPlay, MediaEvent.Started })
            if (IsOpen)
                Raise(kind);
    }

    private protected override void WhenPictureChanged(Texture2D picture)
    {
        Show(picture);
        if (hasShownPicture)
            return;
        hasShownPicture = true;
        Raise(MediaEvent.FirstFrameReady);
    }

    private protected override void WhenEnded(bool hasFailed) =>
        Raise(hasFailed ? MediaEvent.Error : MediaEvent.FinishedPlaying, hasFailed ? LoadFailed : 0);

    /// <summary>Without a picture the image is hidden, because it would be drawn as a white rectangle.</summary>
    private void Show(Texture2D? picture)
    {
        RawImage? image = GetComponent<RawImage>();
        if (image == null)
            return;
        image.Texture = picture;
        image.Enabled = picture != null;
        if (picture == null || Node is not RectNode rect || Node.Parent is not RectNode parent)
            return;
        float byWidth = parent.Rect.Width / picture.Width;
        float byHeight = parent.Rect.Height / picture.Height;
        float scale = CoversParent ? MathF.Max(byWidth, byHeight) : MathF.Min(byWidth, byHeight);
        rect.AnchorMin = rect.AnchorMax = new(0.5f, 0.5f);
        rect.SizeDelta = new(picture.Width * scale, picture.Height * scale);
    }

    private void Raise(MediaEvent kind, int errorCode = 0) =>
        Listeners.Raise(Events, listener => listener(this, kind, errorCode));
}
