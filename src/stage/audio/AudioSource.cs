using Stage.Audio;

namespace Stage;

/// <summary>Plays audio clips. It stops when it is disabled.</summary>
public sealed class AudioSource : Behaviour
{
    private readonly record struct Playing(Voice Voice, AudioClip Clip, float VolumeScale, bool IsOneShot);

    private readonly List<Playing> playing = [];

    /// <summary>The clip that the next <see cref="Play"/> starts.</summary>
    public AudioClip? Clip { get; set; }

    /// <summary>From 0 to 1.</summary>
    public float Volume { get; set; } = 1f;

    /// <summary>The playback speed; 2 is an octave higher.</summary>
    public float Pitch { get; set; } = 1f;
    public bool Loop { get; set; }

    /// <summary>
    /// The distance up to which the source is heard at full volume, and the distance from which it is silent. With the
    /// default of zero, its position does not matter.
    /// </summary>
    public Vector2 Distance { get; set; }

    /// <summary>Whether the clip or any one-shot is playing.</summary>
    public bool IsPlaying => playing.Exists(static one => !one.Voice.HasEnded);

    internal bool HasVoices => playing.Count > 0;

    /// <summary>Starts the clip from its beginning, in place of the one that is playing. One-shots continue.</summary>
    public void Play()
    {
        StopWhere(static one => !one.IsOneShot);
        Start(Clip, 1f, false);
    }

    /// <summary>Plays a clip once, over whatever else is playing.</summary>
    public void PlayOneShot(AudioClip? clip, float volumeScale = 1f) => Start(clip, volumeScale, true);

    public void Stop() => StopWhere(static _ => true);

    protected override void WhenDisabled() => Stop();

    internal override void Released() => Stop();

    private void Start(AudioClip? clip, float volumeScale, bool isOneShot)
    {
        // This also works from another component's creation hook, before the source itself has been enabled.
        if (clip == null || IsDestroyed || !Enabled || !Owner.ActiveInHierarchy)
            return;
        AudioWorld world = StageHost.Current.Audio;
        playing.Add(new(world.Mixer.Play(clip.Open(Loop && !isOneShot)), clip, volumeScale, isOneShot));
        if (!world.Sources.Contains(this))
            world.Sources.Add(this);
    }

    private void StopWhere(Predicate<Playing> chosen)
    {
        foreach (Playing one in playing)
            if (chosen(one))
                one.Voice.Stop();
        playing.RemoveAll(chosen);
    }

    internal void UpdateVoices()
    {
        StopWhere(static one => one.Voice.HasEnded || one.Clip == null);
        if (!HasVoices)
            return;
        var (left, right) = Distance.Y > 0f ? Spatial.Gains(Node.Position, Distance.X, Distance.Y) : (1f, 1f);
        // A streamed clip's callback may stop and start voices, so the list can change during the loop.
        for (int i = 0, count = playing.Count; i < Math.Min(count, playing.Count); i++)
        {
            var (voice, _, volumeScale, isOneShot) = playing[i];
            float volume = Maths.Clamp01(Volume) * volumeScale;
            voice.SetGains(left * volume, right * volume);
            voice.Pitch = Pitch;
            voice.Stream.Loop = Loop && !isOneShot;
            (voice.Stream as CallbackStream)?.Refill();
        }
    }
}
