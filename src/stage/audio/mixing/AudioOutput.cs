namespace Stage.Audio;

/// <summary>
/// Keeps the system's sound output open, on a thread of its own. While there is none, it tries again every few seconds.
/// </summary>
internal sealed class AudioOutput : IDisposable
{
    private const int CheckMilliseconds = 250;

    /// <summary>
    /// SDL must forget a removed device before it comes back, and a headset that changes its profile is gone for only a
    /// moment.
    /// </summary>
    private const int PumpMilliseconds = 10;
    private const int RetryMilliseconds = 3000;

    /// <summary>
    /// Some devices close only once they are resumed or their server answers. A player who quits does not wait for that.
    /// </summary>
    private const int ClosingMilliseconds = 1000;

    private readonly Mixer mixer;
    private readonly Thread owner;
    private readonly ManualResetEventSlim ending = new();
    private volatile AudioDevice? device;
    private bool isMissing;

    public AudioOutput(Mixer mixer)
    {
        this.mixer = mixer;
        owner = new(KeepOpen) { IsBackground = true, Name = "Sound output" };
        owner.Start();
    }

    /// <summary>Whether a device pulls samples from the mixer now. Otherwise nobody does.</summary>
    public bool IsPlaying => device is { IsPlaying: true };

    private void KeepOpen()
    {
        SoundLibrary.SilenceAlsa();
        do
        {
            using AudioDevice opened = new(mixer);
            device = opened;
            // While a sound server restarts, the game waits for it. It must not take the sound card, which the server could
            // not use then, nor turn to another server: beside PulseAudio, PipeWire often runs for pictures only.
            if (opened.Problem is null && SoundLibrary.Driver is "pipewire" or "pulseaudio")
                SoundLibrary.SDL_SetHint("SDL_AUDIO_DRIVER", SoundLibrary.Driver);
            while (opened.Problem is null && !EndsBeforeCheck())
                if (isMissing && opened.IsPlaying)
                {
                    isMissing = false;
                    DebugLog.Info("There is a sound device again.");
                }
            if (!isMissing && opened.Problem is { } problem)
            {
                isMissing = true;
                DebugLog.Info($"The game is silent, because there is no working sound device: {problem}");
            }
            device = null;
        } while (!ending.Wait(RetryMilliseconds));
    }

    /// <summary>Waits until the device is to be checked again. Returns true if the game ends meanwhile.</summary>
    private bool EndsBeforeCheck()
    {
        long check = Environment.TickCount64 + CheckMilliseconds;
        while (Environment.TickCount64 < check)
        {
            SoundLibrary.SDL_PumpEvents();
            if (ending.Wait(PumpMilliseconds))
                return true;
        }
        return false;
    }

    public void Dispose()
    {
        ending.Set();
        owner.Join(ClosingMilliseconds);
    }
}
