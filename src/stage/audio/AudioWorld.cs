using StageAudio;

namespace Stage.Audio;

/// <summary>
/// The host's audio. With a window and a real-time clock the sound device drives the mixer. Otherwise, and while the
/// device is missing or stands still, each frame mixes up to its unscaled time. So a stepped run produces the same
/// samples every time, and events and videos also end in time when nobody can hear them.
/// </summary>
public sealed class AudioWorld : IDisposable
{
    private readonly float[] buffer = new float[4800 * Mixer.Channels];
    private readonly List<AudioSource> updating = [];
    private AudioOutput? output;
    private long framesMixed;

    public AudioWorld() => Events = new(Mixer);

    public Mixer Mixer { get; } = new();
    public AudioRuntime Events { get; }

    internal List<AudioListener> Listeners { get; } = [];

    /// <summary>The sources that have at least one voice.</summary>
    internal List<AudioSource> Sources { get; } = [];

    internal void Run()
    {
        StageHost host = StageHost.Current;
        if (!host.Options.Headless && host.Clock.Step is null)
            output ??= new(Mixer);

        Events.UpdateVoices();
        updating.AddRange(Sources); // a copy, because a streamed clip calls scripts
        foreach (AudioSource source in updating)
            source.UpdateVoices();
        updating.Clear();
        Sources.RemoveAll(static source => !source.HasVoices);
        Mixer.Commit();
        MixUpTo((long)Math.Round(host.Clock.UnscaledNow * Mixer.Rate));
        Events.CollectEnded();
    }

    private void MixUpTo(long frame)
    {
        while (framesMixed < frame && !Mixer.IsIdle && output is not { IsPlaying: true })
        {
            int frames = (int)Math.Min(frame - framesMixed, buffer.Length / Mixer.Channels);
            Mixer.Mix(buffer.AsSpan(0, frames * Mixer.Channels));
            framesMixed += frames;
        }
        framesMixed = frame;
    }

    public void Dispose()
    {
        output?.Dispose();
        output = null;
        Mixer.Clear();
    }
}
