namespace Stage;

/// <summary>What a <see cref="MediaPlayer"/> tells. Scripts know these by their numbers.</summary>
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

/// <summary>Plays a video and tells how it goes.</summary>
public sealed class MediaPlayer : Behaviour
{
    /// <summary>The player, what happened, and an error code that is 0 when all is well.</summary>
    public event Action<MediaPlayer, MediaEvent, int>? Events;

    /// <summary>Tells the listeners, as playing does.</summary>
    public void Raise(MediaEvent kind, int errorCode = 0) => Events?.Invoke(this, kind, errorCode);
}
