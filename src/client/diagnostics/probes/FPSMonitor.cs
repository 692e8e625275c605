/// <summary>Shows the frames per second of game time in the lower left corner.</summary>
public class FPSMonitor : ScriptComponent
{
    private static readonly GuiStyle Style = new() { FontSize = 20, TextColor = new(1f, 0.5f, 0f) };

    /// <summary>The seconds between two measurements.</summary>
    public float fpsMeasuringDelta = 1f;

    private float timePassed;
    private int m_FrameCount;

    public float m_FPS { get; private set; }

    protected override void EachFrame()
    {
        m_FrameCount++;
        timePassed += Time.Delta;
        if (timePassed <= fpsMeasuringDelta)
            return;
        m_FPS = m_FrameCount / timePassed;
        timePassed = 0f;
        m_FrameCount = 0;
    }

    protected override void EachGuiPass() => Gui.Label(new(0, Screen.Height - 40, 200, 200), $"FPS: {m_FPS:G7}", Style);
}
