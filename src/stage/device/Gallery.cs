using Stage;

namespace DeviceGallery;

/// <summary>Reports whether a picture was saved, and its path.</summary>
public delegate void SaveCallback(bool success, string path);

/// <summary>The phone's photo albums, simulated by folders next to the program's data.</summary>
public static class Gallery
{
    /// <summary>Whether the program may read the albums. This does not prompt the user.</summary>
    public static bool IsReadable => StageHost.Current.Device.PhotosReadable;

    public static void SaveImage(Texture2D image, string album, string fileName, SaveCallback? callback = null)
    {
        string? path = FileAddress.Within(Application.PersistentDataPath + "/gallery", album + "/" + fileName);
        bool saved = false;
        try
        {
            if (path is not null)
            {
                bool jpeg = Path.GetExtension(path).ToLowerInvariant() is ".jpg" or ".jpeg";
                WholeFile.Write(path, jpeg ? image.EncodeToJpg() : image.EncodeToPng());
                saved = true;
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Exception(error);
        }
        callback?.Invoke(saved, saved ? path! : "");
    }
}
