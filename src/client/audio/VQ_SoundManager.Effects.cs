using StageAudio;

namespace VQ.Manager;

// Sound effects: 2D events, events attached to a node, one-shots and footsteps. Calls on an invalid instance do
// nothing, so most lookups need no check.
public partial class VQ_SoundManager
{
    /// <summary>Plays a sound without a position. If it is already playing, it is not restarted.</summary>
    public void PlayVoice(string? name)
    {
        if (CheckCanPlay() && CheckSoundName(name) is { Length: > 0 } path)
            PlayEvent(path);
    }

    public void PlayEvent(string path)
    {
        if (!b_globalToggle)
            return;
        EventInstance instance = Find(path);
        if (!instance.IsValid)
            instance = Runtime.CreateInstance(path);
        if (!instance.IsValid || instance.State != PlaybackState.Stopped)
            return;
        SetVolumeWithStart(instance, SoundType.SFX, true);
        SoundMap[path] = instance;
    }

    /// <summary>Stops a 2D sound, at once or with its fade-out, and forgets it.</summary>
    public void StopVoice(string? name, bool closeNow = false) =>
        Take(SoundMap, CheckSoundName(name)).Stop(ModeOf(closeNow));

    /// <summary>Forgets a 2D sound, which plays to its end and then releases itself.</summary>
    public void StopBySelf(string? name)
    {
        try
        {
            Take(SoundMap, CheckSoundName(name)).SetHandler(SetCallaBack, EventNotice.SoundStopped);
        }
        catch (Exception error)
        {
            DebugLog.Info(error);
        }
    }

    public bool CheckEventIsPlaying(string? name) => Find(CheckSoundName(name)).State == PlaybackState.Playing;

    public void SetEventParameter(string? name, string? parameter, float value) =>
        SetEventParameter(Find(GetEventPathBySoundName(name)), parameter, value);

    /// <param name="index">3 is the minimum distance and 4 the maximum distance.</param>
    public void SetEventProperty(string? name, EventProperty index, float value) =>
        Find(GetEventPathBySoundName(name)).SetProperty(index, value);

    public void SetEventPitch(string? name, float pitch) => Find(GetEventPathBySoundName(name)).SetPitch(pitch);

    /// <summary>
    /// Sets a 2D sound's volume in place of the player's effects volume, which a caller may multiply it by. It starts the
    /// sound only if it is not playing.
    /// </summary>
    public void SetEventVolume(string? name, float volume)
    {
        EventInstance instance = Find(CheckSoundName(name));
        instance.SetVolume(SFXToggle ? ClampVolume(volume) : 0f);
        if (instance.State != PlaybackState.Playing)
            instance.Start();
        instance.SetHandler(SetCallaBack);
    }

    /// <summary>Returns 0 if the sound is unknown or its bank is not loaded.</summary>
    public float GetEventMaxDisProperty(string? name)
    {
        EventInstance instance = Runtime.CreateInstance(GetEventPathBySoundName(name));
        float distance = instance.GetProperty(EventProperty.MaximumDistance);
        instance.Release();
        return distance;
    }

    /// <summary>Plays a sound that follows the node. If it is already playing there, it is not restarted.</summary>
    public void AttachSound(string? name, SceneNode? transform)
    {
        if (CheckCanPlay() && CheckSoundName(name) is { Length: > 0 } path)
            PlayEvent(path, transform);
    }

    public void PlayEvent(string path, SceneNode? transform)
    {
        if (!b_globalToggle || transform == null)
            return;
        if (!transformSoundMap.TryGetValue(transform.InstanceId, out var sounds))
            transformSoundMap[transform.InstanceId] = sounds = [];
        if (!sounds.TryGetValue(path, out EventInstance? instance) || !instance.IsValid)
            sounds[path] = CreateEventInstance(path, transform);
        else if (instance.State == PlaybackState.Stopped)
            StartAt(instance, transform);
    }

    /// <summary>Creates an instance that follows the node, and starts it.</summary>
    public EventInstance CreateEventInstance(string path, SceneNode? transform)
    {
        EventInstance instance = EventInstance.Invalid;
        if (transform == null)
            return instance;
        try
        {
            instance = Runtime.CreateInstance(path);
            StartAt(instance, transform);
        }
        catch (Exception error)
        {
            DebugLog.Error($"CreateEventInstance failed for {path} {transform.Name}\n{error}");
        }
        return instance;
    }

    /// <summary>Stops an attached sound, given by event path or name. It always stops at once.</summary>
    public void StopVoice(string? name, SceneNode? transform, bool closeNow = false)
    {
        EventInstance instance = TakeAttached(name, transform);
        instance.Stop(StopMode.Immediate);
        instance.Detach();
    }

    /// <summary>Forgets an attached sound, which plays to its end and then releases itself.</summary>
    public void StopBySelf(string? name, SceneNode? transform) =>
        TakeAttached(name, transform).SetHandler(SetCallaBackWithTransform);

    public void DetachInstace(string? name, SceneNode? transform)
    {
        if (GetBankNameBySoundName(name).Length > 0)
            StopVoice(GetEventPathBySoundName(name), transform, false);
    }

    public void SetEventParameter(string? name, SceneNode? transform, string? parameter, float value)
    {
        if (SoundsOf(transform)?.GetValueOrDefault(GetEventPathBySoundName(name)) is { } instance)
            SetEventParameter(instance, parameter, value);
    }

    /// <summary>Sets the range over which a sound that is attached to the node fades with distance.</summary>
    internal void SetDistances(string name, SceneNode? transform, float minimum, float maximum)
    {
        if (SoundsOf(transform)?.GetValueOrDefault(GetEventPathBySoundName(WithoutPrefix(name))) is not { } instance)
            return;
        instance.SetProperty(EventProperty.MinimumDistance, minimum);
        instance.SetProperty(EventProperty.MaximumDistance, maximum);
    }

    /// <summary>
    /// Plays a new instance at the object, or at the manager's own. Nothing can stop or change it later.
    /// </summary>
    public void PlayOneShot(string? Fevent, SceneObject? obj = null, string? paraName = null, float paraValue = 0f)
    {
        if (!b_globalToggle || !CheckCanPlay())
            return;
        EventInstance instance = Runtime.CreateInstance(CheckSoundName(Fevent));
        StartAt(instance, obj != null ? obj.Node : Node);
        SetEventParameter(instance, paraName, paraValue);
    }

    /// <summary>Restarts the sprite's own instance of the sound. While effects are off it plays silently.</summary>
    public void PlayFootStepSound(string? name, long spriteId, SceneNode? transform)
    {
        string path = GetEventPathBySoundPath(name);
        EventInstance instance = Find(path + spriteId);
        if (!instance.IsValid)
            instance = Runtime.CreateInstance(path);
        if (!instance.IsValid)
            return;
        instance.Attach(transform); // every time, because the sprite may have a new object
        SetVolumeWithStart(instance, SoundType.SFX, false);
        SoundMap[path + spriteId] = instance;
    }

    public void StopFootStepSound(string? name, long spriteId)
    {
        EventInstance instance = Take(SoundMap, GetEventPathBySoundName(name) + spriteId);
        instance.Stop(StopMode.Immediate);
        instance.Release();
    }

    public void SetFootStepSoundParameter(string? name, long spriteId, string? parameter, float value)
    {
        EventInstance instance = Find(GetEventPathBySoundName(name) + spriteId);
        if (instance.GetParameter(parameter) != value)
            SetEventParameter(instance, parameter, value);
    }

    /// <param name="closeNow">False lets the sound play to its end.</param>
    /// <param name="fadeoutEffect">Despite its name, true stops a 2D sound at once and false fades it out.</param>
    public void StopSound(string? name, SceneNode? transform = null, bool closeNow = false, bool fadeoutEffect = false)
    {
        // A destroyed node still counts as given, so that a 2D sound of the same name is not stopped instead.
        bool isAttached = !ReferenceEquals(transform, null);
        if (closeNow && isAttached)
            StopVoice(name, transform, false);
        else if (closeNow)
            StopVoice(name, fadeoutEffect);
        else if (isAttached)
            StopBySelf(name, transform);
        else
            StopBySelf(name);
    }

    /// <summary>Stops and forgets all effects. The music continues.</summary>
    public void StopAllSound(bool release)
    {
        SearchAllSound(
            (_, instance) =>
            {
                instance.Stop(StopMode.Immediate);
                if (release)
                    instance.Release();
            }
        );
        SoundMap.Clear();
        transformSoundMap.Clear();
    }

    public void MuteAllEvent(bool mute) => Runtime.IsMuted = mute;

    public void SearchAllSound(Action<string, EventInstance> action)
    {
        foreach (var (path, instance) in SoundMap.Concat(transformSoundMap.Values.SelectMany(sounds => sounds)))
            action(path, instance);
    }

    /// <param name="releseNow">Not used.</param>
    public void StopEventInstance(EventInstance instance, StopMode mode, bool releseNow) => instance.Stop(mode);

    public bool CheckSoundEvent(EventInstance instance) => instance.IsValid;

    public static void SetEventParameter(EventInstance instance, string? parameter, float value)
    {
        if (!string.IsNullOrEmpty(parameter))
            instance.SetParameter(parameter, value);
    }

    /// <summary>Starts or restarts the instance at the volume of its kind, which is 0 while that kind is off.</summary>
    /// <param name="withCallback">Whether the instance releases itself when it stops.</param>
    public void SetVolumeWithStart(EventInstance instance, SoundType kind, bool withCallback)
    {
        instance.SetVolume(VolumeOf(kind));
        instance.Start();
        if (withCallback)
            instance.SetHandler(SetCallaBack);
    }

    private static void SetCallaBack(EventInstance instance, EventNotice notice)
    {
        if (notice != EventNotice.SoundStopped)
            return;
        instance.Detach();
        instance.Release();
    }

    private static void SetCallaBackWithTransform(EventInstance instance, EventNotice notice) =>
        SetCallaBack(instance, notice);

    private void StartAt(EventInstance instance, SceneNode transform)
    {
        instance.Attach(transform);
        SetVolumeWithStart(instance, SoundType.SFX, true);
    }

    private static StopMode ModeOf(bool closeNow) => closeNow ? StopMode.Immediate : StopMode.AllowFadeout;

    private EventInstance Find(string key) => SoundMap.GetValueOrDefault(key, EventInstance.Invalid);

    private static EventInstance Take(Dictionary<string, EventInstance> sounds, string key) =>
        sounds.Remove(key, out EventInstance? instance) ? instance : EventInstance.Invalid;

    /// <summary>This also works for a destroyed node, which keeps its instance id.</summary>
    private Dictionary<string, EventInstance>? SoundsOf(SceneNode? transform) =>
        ReferenceEquals(transform, null) ? null : transformSoundMap.GetValueOrDefault(transform.InstanceId);

    private EventInstance TakeAttached(string? name, SceneNode? transform)
    {
        if (name is null || SoundsOf(transform) is not { } sounds)
            return EventInstance.Invalid;
        return Take(sounds, sounds.ContainsKey(name) ? name : GetEventPathBySoundName(WithoutPrefix(name)));
    }
}
