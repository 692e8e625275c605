using VQ.Manager;

namespace StageAudio;

public enum SoundType
{
    BGM,
    SFX,
}

public enum EventEmitterType
{
    Scene,
    UI,
}

/// <summary>
/// Plays one event at its object, at the volume of its <see cref="SoundType"/>. It does not start while that kind of
/// sound is switched off, and it does not load the event's bank.
/// </summary>
public class SoundEventEmitter : AudioEventHandler
{
    /// <summary>The event's full path, such as "event:/World/River".</summary>
    public string? Event = "";
    public EmitterGameEvent PlayEvent;
    public EmitterGameEvent StopEvent;
    public bool AllowFadeout = true;
    public bool TriggerOnce;

    /// <summary>Decodes the event's sounds when the emitter starts, rather than when it first plays.</summary>
    public bool Preload;
    public ParameterReference[]? Params = [];
    public bool OverrideAttenuation;
    public float OverrideMinDistance = -1f;
    public float OverrideMaxDistance = -1f;
    public SoundType SoundType;
    public EventEmitterType EmitterType;

    /// <summary>Values from <see cref="SetParameter(string, float, bool)"/>, which later instances get too.</summary>
    private readonly Dictionary<string, float> setByName = [];
    private readonly Dictionary<ParameterId, float> setById = [];
    private bool hasTriggered;

    [NotAuthored]
    public EventReference EventReference
    {
        get => new(Event ?? "");
        set => Event = value.Path;
    }

    /// <summary>Null until the event has been found in a loaded bank.</summary>
    public EventDescription? EventDescription { get; private set; }
    public EventInstance EventInstance { get; private set; } = EventInstance.Invalid;

    /// <summary>True from <see cref="Play"/> until <see cref="Stop"/>.</summary>
    public bool IsActive { get; private set; }
    public float MaxDistance => OverrideAttenuation ? OverrideMaxDistance : CurrentDescription()?.MaxDistance ?? 0f;

    private float VolumeOfKind => VQ_SoundManager.GetInstance().VolumeOf(SoundType);

    protected override void WhenCreated()
    {
        VQ_SoundManager.GetInstance().SetBGMVolumeChangeCallBack(OnBGMVolumeChange);
        VQ_SoundManager.GetInstance().SetSFXVolumeChangeCallBack(OnSFXVolumeChange);
    }

    protected override void WhenStarted()
    {
        if (Preload)
            CurrentDescription()?.LoadSampleData();
        base.WhenStarted();
    }

    protected override void WhenDestroyed()
    {
        if (!StageHost.Current.WantsToEnd)
            base.WhenDestroyed();
        // A one-shot plays to its end. A loop stops, because nothing could stop it later.
        if (EventDescription is { IsOneShot: false })
            StopInstance();
        EventInstance.Release();
        // The managers may already be gone, and must not be created again for this.
        if (VQ_SoundManager.HasInstance)
        {
            VQ_SoundManager.GetInstance().RemoveBGMVolumeChangeCallBack(OnBGMVolumeChange);
            VQ_SoundManager.GetInstance().RemoveSFXVolumeChangeCallBack(OnSFXVolumeChange);
        }
        if (EmitterType == EventEmitterType.Scene && VQ_StaticSoundManager.HasInstance)
            VQ_StaticSoundManager.GetInstance().RemoveStaticSoundController(Owner);
    }

    protected override void HandleGameEvent(EmitterGameEvent gameEvent)
    {
        if (PlayEvent == gameEvent)
            Play();
        if (StopEvent == gameEvent)
            Stop();
    }

    protected virtual void Lookup() => EventDescription = AudioRuntime.Current.GetEventDescription(Event);

    public virtual void OnSFXVolumeChange(float newVolume)
    {
        if (SoundType == SoundType.SFX)
            SetVolumn(newVolume);
    }

    public virtual void OnBGMVolumeChange(float newVolume)
    {
        if (SoundType == SoundType.BGM)
            SetVolumn(newVolume);
    }

    public void Play()
    {
        if (VolumeOfKind <= 0f || (TriggerOnce && hasTriggered) || string.IsNullOrEmpty(Event))
            return;
        IsActive = true;
        PlayInstance();
    }

    /// <summary>Starts the event. A loop is restarted; a one-shot plays over the previous one.</summary>
    public void PlayInstance()
    {
        EventDescription? previous = EventDescription;
        if (CurrentDescription() is not { } description)
            return;
        if (description.IsOneShot || description != previous || !EventInstance.IsValid)
        {
            if (previous is { IsOneShot: false })
                StopInstance();
            EventInstance.Release();
            EventInstance = AudioRuntime.Current.CreateInstance(description.Path);
        }
        Prepare(EventInstance);
        if (VolumeOfKind <= 0f)
            return;
        SetVolumn(VolumeOfKind);
        EventInstance.Start();
        hasTriggered = true;
    }

    public void Stop()
    {
        IsActive = false;
        StopInstance();
    }

    public void StopInstance()
    {
        EventInstance.Stop(AllowFadeout ? StopMode.AllowFadeout : StopMode.Immediate);
        EventInstance.Release();
    }

    /// <param name="ignoreSeekSpeed">Has no effect, because parameters always change at once.</param>
    public void SetParameter(string name, float value, bool ignoreSeekSpeed = false)
    {
        if (EventDescription?.FindParameter(name) is { } id)
            setById.Remove(id);
        setByName[name] = value;
        EventInstance.SetParameter(name, value);
    }

    public void SetParameter(ParameterId id, float value, bool ignoreSeekSpeed = false)
    {
        setById[id] = value;
        EventInstance.SetParameter(id, value);
    }

    public void SetVolumn(float volumn) => EventInstance.SetVolume(volumn);

    public bool IsPlaying() => EventInstance.State != PlaybackState.Stopped;

    /// <summary>Looks the event up again if its bank was unloaded or <see cref="Event"/> has changed.</summary>
    private EventDescription? CurrentDescription()
    {
        if (EventDescription is not { IsValid: true } || EventDescription.Path != Event)
            Lookup();
        return EventDescription;
    }

    private void Prepare(EventInstance instance)
    {
        instance.Attach(Node);
        foreach (ParameterReference parameter in Params ?? [])
            instance.SetParameter(parameter.Name, parameter.Value);
        foreach (var (name, value) in setByName)
            instance.SetParameter(name, value);
        foreach (var (id, value) in setById)
            instance.SetParameter(id, value);
        instance.SetProperty(EventProperty.MinimumDistance, OverrideAttenuation ? OverrideMinDistance : -1f);
        instance.SetProperty(EventProperty.MaximumDistance, OverrideAttenuation ? OverrideMaxDistance : -1f);
    }
}
