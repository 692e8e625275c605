using Stage.UI;

/// <summary>
/// Plays a file from the folder "Video" in a raw image while it is enabled. A downloaded file takes precedence over a
/// packaged one.
/// </summary>
public class VideoPlayerController : ScriptComponent
{
    private const string Folder = "Video";

    public VideoPlayer? m_VideoPlayer;
    public RawImage? m_RawImage;
    public int m_RenderTextureWidth = 256;
    public int m_RenderTextureHeight = 256;

    private RenderTexture? m_TempRT;

    [Authored]
    private string? m_videoPath;

    /// <summary>Setting the path starts that video.</summary>
    [NotAuthored]
    public string? VideoPath
    {
        get => m_videoPath;
        set
        {
            m_videoPath = value;
            WhenEnabled();
        }
    }

    public bool NotReady() => m_VideoPlayer == null || m_RawImage == null || string.IsNullOrEmpty(m_videoPath);

    // This subscribes even without a path, so that a path that is set later plays too.
    protected override void WhenCreated()
    {
        if (m_VideoPlayer != null)
            m_VideoPlayer.PrepareCompleted += PrepareCompleted;
    }

    protected override void WhenEnabled()
    {
        if (NotReady())
            return;
        RenderTexture.ReleaseTemporary(m_TempRT);
        m_TempRT = RenderTexture.GetTemporary(m_RenderTextureWidth, m_RenderTextureHeight);
        m_RawImage!.Texture = m_TempRT;
        m_RawImage.Enabled = false;
        m_VideoPlayer!.TargetTexture = m_TempRT;
        string? downloaded = FileAddress.Within(Util.DataPath + Folder, m_videoPath!);
        m_VideoPlayer.Url = File.Exists(downloaded)
            ? downloaded
            : FileAddress.Within(Util.AppContentPath() + Folder, m_videoPath!);
        m_VideoPlayer.Prepare();
    }

    private void PrepareCompleted(VideoPlayer player)
    {
        if (NotReady())
            return;
        m_RawImage!.Enabled = true;
        player.Play();
    }

    protected override void WhenDisabled()
    {
        if (m_TempRT == null)
            return;
        if (m_VideoPlayer != null)
        {
            m_VideoPlayer.Stop();
            m_VideoPlayer.TargetTexture = null;
        }
        if (m_RawImage != null)
            m_RawImage.Enabled = false;
        RenderTexture.ReleaseTemporary(m_TempRT);
        m_TempRT = null;
    }

    protected override void WhenDestroyed()
    {
        WhenDisabled(); // the path may have been set while the component was disabled
        if (m_VideoPlayer != null)
            m_VideoPlayer.PrepareCompleted -= PrepareCompleted;
    }
}
