namespace Stage;

/// <summary>The current host's times in seconds, as scripts and client read them.</summary>
public static class Time
{
    private static Clock Clock => StageHost.Current.Clock;

    /// <summary>Scaled game time; inside a fixed step, that step's.</summary>
    public static float Now => (float)Clock.Now;
    public static double NowAsDouble => Clock.Now;

    /// <summary>Scaled length of this frame; inside a fixed step, that step's length.</summary>
    public static float Delta => Clock.InFixedStep ? Clock.FixedDelta : Clock.FrameDelta;
    public static float Unscaled => (float)Clock.UnscaledNow;
    public static double UnscaledAsDouble => Clock.UnscaledNow;

    /// <summary>A moving average of the scaled frame duration.</summary>
    public static float SmoothDelta => Clock.SmoothDelta;
    public static float UnscaledDelta => Clock.InFixedStep ? Clock.FixedDelta : Clock.UnscaledDelta;
    public static float Fixed => (float)Clock.FixedNow;
    public static double FixedAsDouble => Clock.FixedNow;
    public static float FixedUnscaled => (float)Clock.FixedUnscaledNow;
    public static float FixedDelta
    {
        get => Clock.FixedDelta;
        set => Clock.FixedDelta = value;
    }
    public static float MaximumDelta
    {
        get => Clock.MaximumDelta;
        set => Clock.MaximumDelta = value;
    }
    public static float MaximumParticleDelta
    {
        get => Clock.MaximumParticleDelta;
        set => Clock.MaximumParticleDelta = value;
    }
    public static float Scale
    {
        get => Clock.Scale;
        set => Clock.Scale = value;
    }
    public static int FrameCount => Clock.FrameCount;

    /// <summary>Real seconds since the program started.</summary>
    public static float SinceStart => (float)Clock.SinceStart;
    public static double SinceStartAsDouble => Clock.SinceStart;
    public static float SinceSceneLoad => (float)(Clock.Now - Clock.SceneLoadedAt);
    public static bool InFixedStep => Clock.InFixedStep;
}
