using Stage;

namespace Tests;

/// <summary>A host with a window for tests that look at the picture. The size is small: a processor draws it.</summary>
public abstract class DrawnTest(int width = 320, int height = 180) : HostTest(size: (width, height))
{
    /// <summary>The picture after one more frame.</summary>
    protected Texture2D Shot()
    {
        Host.Step();
        Texture2D shot = Host.Graphics.Capture();
        if (Environment.GetEnvironmentVariable("KEEP_PICTURES") is { Length: > 0 } folder)
            File.WriteAllBytes(Path.Combine(folder, $"{GetType().Name}-{Host.Clock.FrameCount}.png"), shot.EncodeToPng());
        return shot;
    }

    protected static void AssertNear(Color32 expected, Color actual, int tolerance = 3)
    {
        Color32 c = actual;
        Assert.True(Math.Abs(c.R - expected.R) <= tolerance && Math.Abs(c.G - expected.G) <= tolerance && Math.Abs(c.B - expected.B) <= tolerance, $"expected {expected}, got {c}");
    }
}
