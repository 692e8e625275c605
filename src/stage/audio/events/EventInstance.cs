using Stage;
using Stage.Audio;

namespace StageAudio;

public enum PlaybackState
{
    Playing = 0,
    Stopped = 2,

    /// <summary>Fading out after a stop.</summary>
    Stopping = 4,
}

public enum StopMode
{
    AllowFadeout,
    Immediate,
}

/// <summary>Scripts know these by their numbers.</summary>
public enum EventProperty
{
    MinimumDistance = 3,
    MaximumDistance = 4,
}

[Flags]
public enum EventNotice
{
    None = 0,
    Started = 1,

    /// <summary>The whole instance has ended. A restart does not raise this.</summary>
    SoundStopped = 2,
    All = Started | SoundStopped,
}

/// <summary>
/// A handle to one playback of an event. It is valid until it is released or its bank is unloaded; after that every
/// member does nothing. A released instance plays to its end.
/// </summary>
public sealed class EventInstance
{
    [PerProcess]
    public static readonly EventInstance Invalid = new();

    private readonly record struct PlayingLayer(Voice Voice, EventDefinition.Layer Layer, float Pitch);

    private readonly AudioRuntime runtime = null!;
    private readonly List<PlayingLayer> layers = [];
    private readonly float[] parameters = [];
    private EventDescription? description;
    private PlaybackState state = PlaybackState.Stopped;
    private float volume = 1f;
    private float pitch = 1f;
    private bool isPaused;
    private float? minDistance;
    private float? maxDistance;
    private Vector3 position;
    private SceneNode? attachedTo;
    private Action<EventInstance, EventNotice>? handler;
    private EventNotice handledNotices;
    private EventNotice pendingNotices;

    private EventInstance() { }

    internal EventInstance(AudioRuntime runtime, EventDescription description)
    {
        this.runtime = runtime;
        this.description = description;
        parameters = [.. description.Definition!.ParameterDefaults];
        IsValid = true;
    }

    public bool IsValid { get; private set; }
    public PlaybackState State => IsValid ? state : PlaybackState.Stopped;
    public float Volume => volume;

    /// <summary>Milliseconds since the start: at least 1 while the instance plays, and 0 while it is stopped.</summary>
    public int TimelinePosition =>
        State == PlaybackState.Stopped ? 0 : Math.Max(1, (int)(layers.Max(layer => layer.Voice.Seconds) * 1000));

    /// <summary>Starts the event, or restarts it if it is playing.</summary>
    public void Start()
    {
        if (!IsValid)
            return;
        StopVoices();
        EventDefinition definition = description!.Definition!;
        foreach (EventDefinition.Layer layer in definition.Layers)
        {
            Sound sound = layer.Sounds[runtime.Random.Next(layer.Sounds.Length)];
            Voice voice = runtime.Mixer.Play(sound.Open(definition.Loop), definition.FadeIn);
            layers.Add(new(voice, layer, Maths.Lerp(layer.Pitch.X, layer.Pitch.Y, runtime.Random.NextSingle())));
        }
        state = PlaybackState.Playing;
        pendingNotices = EventNotice.Started;
    }

    public void Stop(StopMode mode)
    {
        if (IsValid)
            StopEvenIfReleased(mode);
    }

    /// <summary>Invalidates the handle. The instance is freed once it has stopped.</summary>
    public void Release() => IsValid = false;

    public void SetVolume(float value) => Set(ref volume, value);

    public void SetPitch(float value) => Set(ref pitch, value);

    public void SetPaused(bool value) => Set(ref isPaused, value);

    public void SetPosition(Vector3 value) => Set(ref position, value);

    /// <summary>Follows the node from now on. If the node is destroyed, a looping event fades out.</summary>
    public void Attach(SceneNode? node)
    {
        if (node == null)
            return;
        SetPosition(node.Position);
        Set(ref attachedTo, node);
    }

    /// <summary>Stays at its last position.</summary>
    public void Detach() => Set(ref attachedTo, null);

    /// <summary>Returns 0 for an unknown parameter.</summary>
    public float GetParameter(string? name) =>
        IsValid && description!.FindParameter(name) is { } id ? parameters[id.Index] : 0f;

    /// <summary>Ignores an unknown parameter.</summary>
    public void SetParameter(string? name, float value)
    {
        if (description?.FindParameter(name) is { } id)
            SetParameter(id, value);
    }

    public void SetParameter(ParameterId id, float value)
    {
        if ((uint)id.Index < parameters.Length && float.IsFinite(value))
            Set(ref parameters[id.Index], value);
    }

    public float GetProperty(EventProperty property) =>
        property switch
        {
            EventProperty.MinimumDistance when IsValid => minDistance ?? description!.MinDistance,
            EventProperty.MaximumDistance when IsValid => maxDistance ?? description!.MaxDistance,
            _ => 0f,
        };

    /// <summary>A negative value restores the event's own.</summary>
    public void SetProperty(EventProperty property, float value)
    {
        if (property == EventProperty.MinimumDistance)
            Set(ref minDistance, value >= 0f ? value : null);
        else if (property == EventProperty.MaximumDistance)
            Set(ref maxDistance, value >= 0f ? value : null);
    }

    /// <summary>Replaces the handler, which is called on the main thread after the frame's audio is mixed.</summary>
    public void SetHandler(Action<EventInstance, EventNotice>? value, EventNotice notices = EventNotice.All)
    {
        Set(ref handler, value);
        Set(ref handledNotices, notices);
    }

    private void Set<T>(ref T setting, T value)
    {
        if (IsValid)
            setting = value;
    }

    private void StopEvenIfReleased(StopMode mode)
    {
        if (state == PlaybackState.Stopped)
            return;
        float fadeOut = description!.Definition!.FadeOut;
        if (mode == StopMode.Immediate || fadeOut == 0f || isPaused)
        {
            End();
            return;
        }
        state = PlaybackState.Stopping;
        foreach (PlayingLayer layer in layers)
            layer.Voice.Stop(fadeOut);
    }

    private void End()
    {
        StopVoices();
        state = PlaybackState.Stopped;
        pendingNotices |= EventNotice.SoundStopped;
    }

    private void StopVoices()
    {
        foreach (PlayingLayer layer in layers)
            layer.Voice.Stop();
        layers.Clear();
    }

    /// <summary>Turns position, volume and parameters into the gains and the pitch of each voice.</summary>
    internal void UpdateVoices()
    {
        FollowNode();
        if (state == PlaybackState.Stopped)
            return;
        var (left, right) = description!.Is3D
            ? Spatial.Gains(position, minDistance ?? description.MinDistance, maxDistance ?? description.MaxDistance)
            : (1f, 1f);
        foreach (var (voice, layer, chosenPitch) in layers)
        {
            float gain = runtime.IsMuted ? 0f : volume * layer.Volume * FactorOf(layer.VolumeBy);
            voice.SetGains(left * gain, right * gain);
            voice.Pitch = pitch * chosenPitch * FactorOf(layer.PitchBy);
            voice.IsPaused = isPaused;
        }
    }

    private void FollowNode()
    {
        if (attachedTo != null)
            position = attachedTo.Position;
        else if (!ReferenceEquals(attachedTo, null))
        {
            // The node was destroyed. Its owner can no longer stop a loop, which would otherwise play for ever.
            attachedTo = null;
            if (description is { IsOneShot: false })
                StopEvenIfReleased(StopMode.AllowFadeout);
        }
    }

    private float FactorOf(EventDefinition.Modulation[] modulations)
    {
        float factor = 1f;
        foreach (var (parameter, curve) in modulations)
            factor *= curve.Evaluate(parameters[parameter]);
        return factor;
    }

    internal void Notify()
    {
        if (state != PlaybackState.Stopped && layers.TrueForAll(static layer => layer.Voice.HasEnded))
            End();
        EventNotice due = pendingNotices & handledNotices;
        pendingNotices = EventNotice.None;
        Raise(due & EventNotice.Started);
        Raise(due & EventNotice.SoundStopped);
    }

    private void Raise(EventNotice notice)
    {
        if (notice != EventNotice.None)
            Listeners.Raise(
                handler,
                (Instance: this, Notice: notice),
                static (call, with) => call(with.Instance, with.Notice)
            );
    }

    internal void DiscardIfUnloaded()
    {
        if (description is { IsValid: false })
            Discard();
    }

    /// <summary>Returns true if the instance is released and stopped, and so can be dropped.</summary>
    internal bool DiscardIfFinished()
    {
        if (IsValid || state != PlaybackState.Stopped)
            return false;
        Discard();
        return true;
    }

    /// <summary>Drops all references, because callers may keep the handle for a long time.</summary>
    private void Discard()
    {
        End();
        IsValid = false;
        description = null;
        attachedTo = null;
        handler = null;
    }
}
