using Stage.Video;

namespace Stage;

/// <summary>What <see cref="VideoPlayer"/> and <see cref="MediaPlayer"/> share: one playback and its texture.</summary>
public abstract class VideoComponent : ScriptComponent
{
    private VideoPlayback? playback;
    private Texture2D? texture;
    private string path = "";
    private bool isPrepared;
    private bool wantsToPlay;

    /// <summary>Whether the video starts again at its end.</summary>
    public bool Loop { get; set; }
    public bool IsMuted { get; set; }
    public bool IsPlaying => playback is not null && isPrepared && wantsToPlay;

    /// <summary>The current picture, or null before the first.</summary>
    public Texture2D? Texture => texture;

    private protected bool IsOpen => playback is not null;

    private float Volume => IsMuted ? 0f : 1f;

    /// <summary>The first picture is decoded.</summary>
    private protected abstract void WhenPrepared();

    private protected abstract void WhenPictureChanged(Texture2D picture);

    private protected virtual void WhenEnded(bool hasFailed) { }

    private protected void Open(string file)
    {
        Close();
        path = file;
        playback = new(file);
        StageHost.Current.Video.Add(this);
    }

    /// <summary>Plays as soon as the video is prepared.</summary>
    private protected void PlayWhenPrepared() => wantsToPlay = true;

    private protected void Close()
    {
        playback?.Dispose();
        playback = null;
        isPrepared = false;
        wantsToPlay = false;
        StageHost.Current.Video.Remove(this);
    }

    /// <summary>Each hook may close or replace the playback, so that is checked after every one.</summary>
    internal void Advance()
    {
        if (playback is not { } current)
            return;
        current.Update(Volume);
        if (current.State == VideoPlayback.Phase.Ready && !isPrepared)
        {
            isPrepared = true;
            WhenPrepared();
        }
        if (playback != current)
            return;
        if (wantsToPlay)
        {
            current.Play();
            current.SetVolume(Volume);
        }
        if (current.State == VideoPlayback.Phase.Playing)
            ShowNewPicture(current);
        else if (current.State == VideoPlayback.Phase.Finished && Loop)
            playback = new(path);
        else if (current.State is VideoPlayback.Phase.Finished or VideoPlayback.Phase.Failed)
        {
            Close();
            WhenEnded(current.State == VideoPlayback.Phase.Failed);
        }
    }

    private void ShowNewPicture(VideoPlayback current)
    {
        if (texture == null)
            texture = new(1, 1, mipmaps: false) { Name = "Video", WrapMode = TextureWrap.Clamp };
        if (current.CopyNewPicture(texture))
            WhenPictureChanged(texture);
    }

    protected override void WhenDisabled() => Close();

    internal override void Released()
    {
        Close();
        DestroyNow(texture);
    }
}
