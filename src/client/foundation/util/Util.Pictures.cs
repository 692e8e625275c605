using VQ.IO;

namespace AppFrame;

// Screenshots and pictures to share; their files lie in one folder below the data root.
public partial class Util
{
    private static string CaptureFolder => DataPath + "tmpcapture/";

    /// <summary>
    /// Copies the source into the target at x from the left and y from the top, and saves the target as a PNG file.
    /// </summary>
    public static void CombineTexture(Texture2D target, Texture2D source, int x, int y, string fileName)
    {
        Color32[] to = target.GetPixels32();
        Color32[] from = source.GetPixels32();
        for (int j = 0; j < source.Height; j++)
        for (int i = 0; i < source.Width; i++)
        {
            int column = x + i;
            int row = target.Height + j - y;
            if (column >= 0 && column < target.Width && row >= 0 && row < target.Height)
                to[row * target.Width + column] = from[j * source.Width + i];
        }
        target.SetPixels32(to);
        target.Apply();
        VQ_File.WriteAllBytes(CaptureFolder + fileName, target.EncodeToPng());
    }

    public static Texture2D CaptureScreen()
    {
        Texture2D shot = StageHost.Current.Graphics.Capture();
        VQ_File.WriteAllBytes(CaptureFolder + "screenshot.png", shot.EncodeToPng());
        return shot;
    }

    public static Texture2D CaptureUIScreen()
    {
        Texture2D shot = StageHost.Current.Graphics.Capture();
        shot.Name = "screenshot";
        VQ_File.WriteAllBytes(GetScreenShotPath(), shot.EncodeToJpg());
        return shot;
    }

    public static string GetScreenShotPath() => CaptureFolder + "screenshot.jpg";

    public static string GetTmpCapturePath() => CaptureFolder;

    /// <summary>The picture to share: the player's own, or the packaged one.</summary>
    public static string GetStaticSharePath()
    {
        string own = CaptureFolder + "staticshare.png";
        return File.Exists(own) ? own : AppContentPath() + "tmpcapture/staticshare.png";
    }

    /// <summary>Returns a copy of any texture whose pixels can be read on the CPU.</summary>
    public static Texture2D Texture2Texture2D(Texture texture)
    {
        RenderTexture? before = RenderTexture.Active;
        RenderTexture target = RenderTexture.GetTemporary(texture.Width, texture.Height);
        StageHost.Current.Graphics.Blit(texture, target);

        Texture2D copy = new(texture.Width, texture.Height, TextureFormat.Rgba8, false);
        copy.ReadPixels(new(0, 0, texture.Width, texture.Height), 0, 0);
        copy.Apply();
        RenderTexture.Active = before;
        RenderTexture.ReleaseTemporary(target);
        return copy;
    }
}
