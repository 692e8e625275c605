using Stage;
using Stage.Graphics;

namespace Tests;

/// <summary>
/// Draws the town with every effect, for a person to look at. It runs only when KEEP_PICTURES names a folder, and
/// leaves each picture there with "sheet.png", which shows them all.
/// </summary>
public class ContactSheet() : EffectTest((Width, Height))
{
    private const int Width = 1280;
    private const int Height = 720;
    private const int Shrink = 3;
    private const int Columns = 5;

    public static bool IsWanted => Directory.Exists(Folder);
    private static new string? Folder => Environment.GetEnvironmentVariable("KEEP_PICTURES");

    [Fact(Skip = "KEEP_PICTURES names no folder.", SkipUnless = nameof(IsWanted))]
    public void Draw()
    {
        Eye = EffectGallery.OpenTown(Host);
        int rows = (EffectGallery.Effects.Count + Columns - 1) / Columns;
        Texture2D sheet = new(Width / Shrink * Columns, Height / Shrink * rows, TextureFormat.Rgb8);
        foreach (var (place, (name, switchOn)) in EffectGallery.Effects.Index())
        {
            VolumeComponent effect = switchOn(Profile);
            Frames(2);
            if (effect is OrxPostProcess.MenuBlur3 menu)
                Host.Graphics.Blit(menu.GetBlurBuffer(), null); // it leaves the frame sharp, so show its own picture
            Texture2D shot = Host.Graphics.Capture();
            effect.Active = false;
            File.WriteAllBytes(Path.Combine(Folder!, name + ".png"), shot.EncodeToPng());
            for (int y = 0; y < Height / Shrink; y++)
            for (int x = 0; x < Width / Shrink; x++)
                sheet.SetPixel(
                    place % Columns * (Width / Shrink) + x,
                    (rows - 1 - place / Columns) * (Height / Shrink) + y,
                    shot.GetPixels(x * Shrink, y * Shrink, Shrink, Shrink).Aggregate((a, b) => a + b)
                        * (1f / (Shrink * Shrink))
                );
        }
        File.WriteAllBytes(Path.Combine(Folder!, "sheet.png"), sheet.EncodeToPng());
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Exception);
    }
}
