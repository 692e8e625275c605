using Stage;

namespace Tests;

/// <summary>
/// A host with a window, for tests that check rendered output. It is small because rendering runs on the CPU.
/// </summary>
public abstract class DrawnTest(int width = 320, int height = 180, string? content = null)
    : HostTest(content, size: (width, height))
{
    /// <summary>
    /// Compares with the picture of that name beside the test, block by block, so that another driver's rounding passes
    /// and a moved or recoloured thing does not. With KEEP_PICTURES=new in the environment the picture is written
    /// instead.
    /// </summary>
    public static void AssertLooksLike(
        string name,
        Texture2D shot,
        [System.Runtime.CompilerServices.CallerFilePath] string test = ""
    )
    {
        const int block = 10;
        Texture2D small = new(shot.Width / block, shot.Height / block, TextureFormat.Rgb8);
        for (int y = 0; y < small.Height; y++)
        for (int x = 0; x < small.Width; x++)
            small.SetPixel(
                x,
                y,
                shot.GetPixels(x * block, y * block, block, block).Aggregate((a, b) => a + b) * (1f / (block * block))
            );
        string file = Path.Combine(Path.GetDirectoryName(test)!, "pictures", name + ".png");
        if (Environment.GetEnvironmentVariable("KEEP_PICTURES") == "new")
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllBytes(file, small.EncodeToPng());
        }
        Assert.True(Texture2D.TryDecode(File.ReadAllBytes(file), out Texture2D? expected));
        Assert.Equal((expected!.Width, expected.Height), (small.Width, small.Height));
        for (int y = 0; y < small.Height; y++)
        for (int x = 0; x < small.Width; x++)
            AssertNear(expected.GetPixel(x, y), small.GetPixel(x, y), 10, $"{name} around ({x * block}, {y * block})");
    }

    protected static void AssertNear(Color32 expected, Color actual, int tolerance = 3, string where = "the pixel")
    {
        Color32 c = actual;
        Assert.True(
            Math.Abs(c.R - expected.R) <= tolerance
                && Math.Abs(c.G - expected.G) <= tolerance
                && Math.Abs(c.B - expected.B) <= tolerance,
            $"{where}: expected {expected}, got {c}"
        );
    }
}
