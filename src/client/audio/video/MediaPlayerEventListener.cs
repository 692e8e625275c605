/// <summary>Lets scripts handle the events of the media player on the same object, and mute it.</summary>
public class MediaPlayerEventListener : ScriptComponent
{
    private readonly Dictionary<MediaEvent, List<Action?>> _EventsDic = [];
    private MediaPlayer? _MediaPlayer;

    /// <param name="eventType">The number of a <see cref="MediaEvent"/>; 4 means that the video has finished.</param>
    public void AddListener(int eventType, Action? action)
    {
        _EventsDic.TryAdd((MediaEvent)eventType, []);
        _EventsDic[(MediaEvent)eventType].Add(action);
    }

    public void SetMute(bool bMute)
    {
        // The player is looked up here too, because scripts call this before the component has started.
        MediaPlayer? player = GetComponent<MediaPlayer>();
        if (player != null)
            player.IsMuted = bMute;
    }

    protected override void WhenStarted()
    {
        _MediaPlayer = GetComponent<MediaPlayer>();
        if (_MediaPlayer != null)
            _MediaPlayer.Events += OnEvent;
    }

    private void OnEvent(MediaPlayer mediaPlayer, MediaEvent eventType, int errorCode)
    {
        // A copy, because a callback may add listeners or destroy this component.
        foreach (Action? action in _EventsDic.GetValueOrDefault(eventType, []).ToArray())
            action?.Invoke();
    }

    protected override void WhenDestroyed()
    {
        if (_MediaPlayer != null)
            _MediaPlayer.Events -= OnEvent;
        _EventsDic.Clear();
    }
}
