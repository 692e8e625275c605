namespace Stage;

/// <summary>
/// Limits the frame rate. Each frame is due one period after the previous one was due, so errors in sleeping do not
/// accumulate.
/// </summary>
public sealed class FramePacer
{
    /// <summary>Sleeps are rounded to milliseconds, so a frame may begin this much before it is due.</summary>
    private const double SleepError = 0.001;

    private double due = double.NegativeInfinity;

    /// <summary>
    /// Seconds from now to the next frame. Frames that were missed are not made up for, and neither are waits that
    /// were cut short.
    /// </summary>
    /// <param name="rate">Frames a second; 0 or less: no wait.</param>
    public double Rest(double now, int rate)
    {
        double period = rate > 0 ? 1.0 / rate : 0;
        due = Math.Min(due, now + SleepError) + period;
        if (due < now - period)
            due = now;
        return Math.Max(0, due - now);
    }
}
