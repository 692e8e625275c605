using Stage;

namespace Tests;

/// <summary>
/// Saves screenshots into the folder that KEEP_PICTURES names, and a contact sheet that shows them all.
/// </summary>
public sealed class PictureSheet(int count, int columns)
{
    public const int Width = 1280;
    public const int Height = 720;
    private const int Shrink = 3;

    private readonly Texture2D sheet = new(
        Width / Shrink * columns,
        Height / Shrink * ((count + columns - 1) / columns),
        TextureFormat.Rgb8
    );
    private int place;

    public static bool IsWanted => Directory.Exists(Folder);
    private static string? Folder => Environment.GetEnvironmentVariable("KEEP_PICTURES");

    public void Add(string name, Texture2D shot)
    {
        Write(name, shot);
        int left = place % columns * (Width / Shrink);
        int bottom = sheet.Height - (place / columns + 1) * (Height / Shrink);
        place++;
        for (int y = 0; y < Height / Shrink; y++)
        for (int x = 0; x < Width / Shrink; x++)
        {
            Color sum = shot.GetPixels(x * Shrink, y * Shrink, Shrink, Shrink).Aggregate((a, b) => a + b);
            sheet.SetPixel(left + x, bottom + y, sum * (1f / (Shrink * Shrink)));
        }
    }

    public void Save(string name) => Write(name, sheet);

    private static void Write(string name, Texture2D picture) =>
        File.WriteAllBytes(Path.Combine(Folder!, name + ".png"), picture.EncodeToPng());
}
