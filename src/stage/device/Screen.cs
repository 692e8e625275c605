namespace Stage;

public enum ScreenOrientation
{
    Portrait = 1,
    PortraitUpsideDown = 2,
    LandscapeLeft = 3,
    LandscapeRight = 4,
    AutoRotation = 5,
}

/// <summary>The surface that the host draws to. Pixels count from the lower left corner.</summary>
public static partial class Screen
{
    private static StageHost Host => StageHost.Current;

    public static int Width => Host.Graphics.Width;
    public static int Height => Host.Graphics.Height;
    public static float Dpi => Host.Device.Dpi;
    public static Vector2 Resolution => new(Width, Height);

    /// <summary>The resolutions of the display, the smallest first. Without a window, only the present one.</summary>
    public static Vector2[] Resolutions => Host.Graphics.Resolutions;

    /// <summary>Whether the window is full-screen. A change takes effect in the next frame.</summary>
    [PerHost]
    public static bool FullScreen { get; set; }

    /// <summary>Resizes the frame buffer and the window. A full-screen window keeps the display's size.</summary>
    public static void SetResolution(int width, int height, bool fullScreen)
    {
        if (Math.Max(width, height) > Host.Device.MaxTextureSize)
            throw new ArgumentException(
                $"No screen has {width} x {height} pixels: at most {Host.Device.MaxTextureSize} each way."
            );
        FullScreen = fullScreen;
        Host.Graphics.Resize(Math.Max(width, 16), Math.Max(height, 16));
    }

    /// <summary>The part of the screen that is not covered by display cut-outs.</summary>
    public static Rect SafeArea =>
        new(Host.Device.CutoutLeft, 0, Width - Host.Device.CutoutLeft - Host.Device.CutoutRight, Height);

    [PerHost]
    public static ScreenOrientation Orientation { get; set; } = ScreenOrientation.LandscapeLeft;

    /// <summary>Seconds without a touch before the display dims, or one of <see cref="Stage.SleepTimeout"/>.</summary>
    [PerHost]
    public static int SleepTimeout { get; set; } = Stage.SleepTimeout.SystemSetting;

    [PerHost]
    public static float Brightness
    {
        get;
        set => field = Maths.Clamp01(value);
    } = 1f;
}

public static class SleepTimeout
{
    public const int NeverSleep = -1;
    public const int SystemSetting = -2;
}
