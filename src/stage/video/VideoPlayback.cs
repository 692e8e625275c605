using System.Runtime.InteropServices;
using Stage.Audio;

namespace Stage.Video;

/// <summary>
/// One pass through a video file. Two ffmpeg processes decode its pictures and its sound. The sound's voice is the
/// clock: picture n is due at sample 1600 n, and the voice pauses while the pictures are late.
/// </summary>
internal sealed class VideoPlayback : IDisposable
{
    public enum Phase
    {
        Opening,
        Ready,
        Playing,
        Finished,
        Failed,
    }

    private const int PicturesPerSecond = 30;
    private const int SamplesPerPicture = Mixer.Rate / PicturesPerSecond;

    /// <summary>A decoder that delivers nothing for this long has failed.</summary>
    private const int TimeoutSeconds = 20;

    private readonly string path;

    // A stepped host waits for the decoders, so that every run shows the same picture in the same frame.
    private readonly int waitMilliseconds = StageHost.Current.Clock.Step is null ? 0 : TimeoutSeconds * 1000;
    private readonly List<IDisposable> resources = [];
    private readonly PictureReader pictures = null!;
    private readonly SoundTrack track = null!;
    private readonly PrefetchedStream sound = null!;
    private Voice? voice;
    private Picture? newest;
    private long picturesTaken;
    private long lastPosition;
    private float stalledSeconds;

    /// <summary>Starts decoding. A failure is logged and shows in <see cref="State"/>.</summary>
    public VideoPlayback(string path)
    {
        this.path = path;
        try
        {
            if (!File.Exists(path))
                throw new IOException("There is no such file.");
            string size = $"'min({PictureReader.MostWidth},iw)':'min({PictureReader.MostHeight},ih)'";
            string filter =
                $"fps={PicturesPerSecond}:start_time=0,scale={size}:force_original_aspect_ratio=decrease,vflip";
            pictures = Own(new PictureReader(Decode($"-map 0:v:0 -vf {filter} -pix_fmt rgba -c:v pam -f image2pipe")));
            track = new(Decode($"-map 0:a:0 -af aresample={Mixer.Rate}:async=1:first_pts=0 -ac 2 -f f32le").Output);
            sound = Own(new PrefetchedStream(track, waitMilliseconds));
        }
        catch (IOException error)
        {
            Fail(error.Message);
        }
    }

    public Phase State { get; private set; }

    /// <summary>Starts a video that is <see cref="Phase.Ready"/>.</summary>
    public void Play()
    {
        if (State != Phase.Ready)
            return;
        voice = StageHost.Current.Audio.Mixer.Play(sound);
        State = Phase.Playing;
    }

    /// <summary>Advances to the picture that is due. Call this once a frame.</summary>
    public void Update(float volume)
    {
        if (State == Phase.Opening)
            WaitForFirstPicture();
        else if (State == Phase.Playing)
            FollowSound();
        SetVolume(volume);
    }

    public void SetVolume(float volume) => voice?.SetGains(volume, volume);

    /// <summary>
    /// Copies the current picture into the texture, resizing it. Returns false if there is no new one.
    /// </summary>
    public bool CopyNewPicture(Texture2D texture)
    {
        if (newest is not { } picture)
            return false;
        if (texture.Width != picture.Width || texture.Height != picture.Height)
            texture.Resize(picture.Width, picture.Height);
        picture.Pixels.CopyTo(MemoryMarshal.AsBytes(texture.Raw));
        texture.Apply(false);
        pictures.Recycle(picture);
        newest = null;
        return true;
    }

    private void WaitForFirstPicture()
    {
        if (TakePicture())
            State = Phase.Ready;
        else if (pictures.HasEnded)
            Fail(pictures.Problem ?? "It has no pictures.");
        else
            CountStall();
    }

    private void FollowSound()
    {
        long position = voice!.Position;
        long due = position / SamplesPerPicture;
        while (picturesTaken <= due && TakePicture()) { }
        bool isLate = picturesTaken <= due && !pictures.HasEnded;
        voice.IsPaused = isLate;
        if (pictures.HasEnded && picturesTaken <= due && position >= track.Length)
            Finish();
        else if (isLate || voice.HasEnded || (position == lastPosition && waitMilliseconds == 0))
            CountStall();
        else
            stalledSeconds = 0f;
        lastPosition = position;
    }

    private bool TakePicture()
    {
        if (pictures.Take(waitMilliseconds) is not { } picture)
            return false;
        if (newest is { } skipped)
            pictures.Recycle(skipped);
        newest = picture;
        picturesTaken++;
        stalledSeconds = 0f;
        return true;
    }

    private void CountStall()
    {
        // One long frame, as after a suspend, is not the decoder's fault. A stepped host has already waited in full.
        stalledSeconds += MathF.Min(Time.UnscaledDelta, 0.5f);
        if (waitMilliseconds > 0 || stalledSeconds > TimeoutSeconds)
            Fail("Its decoder does not respond.");
    }

    private void Finish()
    {
        if (pictures.Problem is { } problem)
        {
            DebugLog.Warn($"The video {path} is damaged: {problem}");
            DamagedFile.Report(path);
        }
        State = Phase.Finished;
        Dispose();
    }

    private void Fail(string reason)
    {
        DebugLog.Error($"The video {path} cannot be played: {reason}");
        DamagedFile.Report(path);
        State = Phase.Failed;
        Dispose();
    }

    /// <summary>
    /// The white lists keep a playlist that is disguised as a video from reading other files, and "file:" keeps a
    /// file's name from being taken for an option or a protocol.
    /// </summary>
    private Ffmpeg Decode(string outputOptions) =>
        Own(
            new Ffmpeg([
                .. "-protocol_whitelist file -format_whitelist mov,matroska,ogg -threads 2 -i".Split(' '),
                "file:" + Path.GetFullPath(path),
                .. outputOptions.Split(' '),
                "pipe:1",
            ])
        );

    private T Own<T>(T resource)
        where T : IDisposable
    {
        resources.Add(resource);
        return resource;
    }

    public void Dispose()
    {
        voice?.Stop();
        resources.ForEach(resource => resource.Dispose());
        resources.Clear();
    }
}
