using Stage.UI;
using VQ.UI;

/// <summary>The opening video. It ends with the video, or when the player skips it.</summary>
public class UICGView : BootScreen
{
    public const string C_CG_PATH = "Video/cg.mp4";

    private MediaPlayer? _VideoPlayer;

    /// <summary>The video is not part of the package: it has to be in the data folder.</summary>
    public static bool IsAllowOpen()
    {
        if (!File.Exists(Util.DataPath + C_CG_PATH))
            return false;
        DebugLog.Info("peristentPath: OK");
        return true;
    }

    protected override void SetUp()
    {
        Report("Game_CG_Start");
        Button? skip = VQ_Base.FindProperty<Button>(Node, "Button");
        if (skip != null)
            skip.OnClick.AddListener(() => Leave("Game_CG_Skip"));
        _VideoPlayer = VQ_Base.FindProperty<MediaPlayer>(Node, "MediaPlayer");
    }

    public override void OnOpened()
    {
        base.OnOpened();
        if (_VideoPlayer != null)
            _VideoPlayer.Events += OnVideoEvent;
    }

    protected override void WhenDestroyed()
    {
        if (_VideoPlayer != null)
            _VideoPlayer.Events -= OnVideoEvent;
    }

    private void OnVideoEvent(MediaPlayer player, MediaEvent kind, int errorCode)
    {
        if (kind == MediaEvent.FinishedPlaying)
            Leave("Game_CG_End");
        else if (kind == MediaEvent.Error)
            Exit(); // a video that cannot be played would never finish
    }

    private void Leave(string how)
    {
        Report(how);
        Exit();
    }

    private static void Report(string actId) => ZRBaseSDKManager.GetInstance().LogCustomEventDot(actId, "");
}
