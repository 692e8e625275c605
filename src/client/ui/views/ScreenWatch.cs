namespace VQ.Manager;

/// <summary>Fits the interface when the window is resized or the phone is turned. It belongs on the UI root.</summary>
internal sealed class ScreenWatch : ScriptComponent
{
    private (Vector2 Size, ScreenOrientation Orientation) fittedTo;

    private static (Vector2 Size, ScreenOrientation Orientation) Now => (Screen.Resolution, Screen.Orientation);

    protected override void WhenCreated() => fittedTo = Now;

    /// <summary>A late hook, so that the new scale applies in the same frame as the new size.</summary>
    protected override void EachLateFrame()
    {
        if (fittedTo == Now)
            return;
        fittedTo = Now;
        VQ_ViewManager.FitToNewScreen();
    }
}
