namespace AppFrame;

public partial class Util
{
    /// <summary>Shows or hides the scene's log viewer, if it has one.</summary>
    public static void EnableReportUI(bool show)
    {
        GameManager? game = ApplicationFrame.Game;
        if (game != null)
            game.EnableReportUI = show;
    }
}
