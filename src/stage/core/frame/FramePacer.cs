namespace Stage;

/// <summary>
/// Keeps frames at a rate. Each is due one period after the last one was due, so sleeping too long or too short does
/// not add up.
/// </summary>
public sealed class FramePacer
{
    private double due = double.NegativeInfinity;

    /// <summary>Seconds from now to the next frame. Frames that were missed are not made up for.</summary>
    /// <param name="rate">Frames a second; 0 or less: no wait.</param>
    public double Rest(double now, int rate)
    {
        double period = rate > 0 ? 1.0 / rate : 0;
        due += period;
        if (due < now - period)
            due = now;
        return Math.Max(0, due - now);
    }
}
