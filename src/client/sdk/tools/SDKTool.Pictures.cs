using DeviceGallery;

namespace VQ.SDK;

// The pictures that players share, their thumbnails, and screenshots.
public static partial class SDKTool
{
    private const string ShareFolder = "ShareImage";
    private const string CaptureFolder = "tmpcapture";

    /// <summary>Serializes copies, because two copies of one picture would write the same temporary file.</summary>
    private static readonly Lock Copying = new();

    public static string GetShareImagePath(string fileName) => PathOf(ShareFolder, fileName);

    public static string GetScreenShotPath(string fileName) => PathOf(CaptureFolder, fileName);

    /// <summary>Copies a packaged share image into the data folder in the background, unless it exists there.</summary>
    public static void PrepareShareImagePath(string fileName)
    {
        string path = GetShareImagePath(fileName);
        if (File.Exists(path))
        {
            DebugLog.Info(path + " => is Exists!");
            return;
        }
        VQ_BinaryConfig
            .GetInstance()
            .LoadBytes(
                ShareFolder,
                fileName,
                data =>
                {
                    DebugLog.Info($"{fileName} Data.Length = {data.Length}");
                    WriteInBackground(path, data);
                },
                null
            );
    }

    /// <summary>
    /// The texture gets the picture's own size, not the requested one. A file that cannot be decoded is a failure.
    /// </summary>
    public static void LoadTexture2DFromFile(
        string fileName,
        int width,
        int height,
        Action<Texture2D>? successCB,
        Action? failureCB
    ) => Load(ShareFolder, fileName, successCB, noPicture: failureCB, failureCB);

    public static void LoadScreenShotFromFile(
        string fileName,
        int width,
        int height,
        Action<Texture2D>? successCB,
        Action? failureCB
    ) => Load(CaptureFolder, fileName, successCB, noPicture: failureCB, failureCB);

    /// <param name="resultCB">Success, and the thumbnail's path.</param>
    public static void CreateThumbImageFromFile(
        string fileName,
        int sourceWidth,
        int sourceHeight,
        int thumbWidth,
        int thumbHeight,
        Action<bool, string>? resultCB
    )
    {
        // A ".jpg" name gets the suffix twice. Callers look for the thumbnail under that name.
        string thumbName = fileName.Replace(".jpg", "_thumb.png").Replace(".png", "_thumb.png");
        if (thumbName == fileName)
        {
            // With any other extension the thumbnail would overwrite the picture.
            NoSource();
            return;
        }
        string thumbPath = GetShareImagePath(thumbName);
        if (File.Exists(thumbPath))
        {
            DebugLog.Info(thumbPath + " => Delete!");
            File.Delete(thumbPath);
        }
        Load(
            ShareFolder,
            fileName,
            Shrink,
            () => Fail("CreateThumbImageFromFile sourceTex == null!", resultCB),
            NoSource
        );

        void NoSource() => Fail("CreateThumbImageFromFile failureCB!", resultCB);

        void Shrink(Texture2D source)
        {
            try
            {
                CreateThumbImageFromTexture2D(
                    source,
                    sourceWidth,
                    sourceHeight,
                    thumbWidth,
                    thumbHeight,
                    thumbPath,
                    resultCB
                );
            }
            finally
            {
                StageObject.DestroyNow(source);
            }
        }
    }

    /// <summary>Samples every n-th pixel, without filtering. The bytes are JPEG whatever the path ends with.</summary>
    public static void CreateThumbImageFromTexture2D(
        Texture2D sourceTex,
        int sourceWidth,
        int sourceHeight,
        int thumbWidth,
        int thumbHeight,
        string thumbPath,
        Action<bool, string>? resultCB
    )
    {
        if (thumbWidth <= 0 || thumbHeight <= 0)
        {
            Fail(thumbPath + " => is failure!", resultCB);
            return;
        }
        Texture2D thumb = new(thumbWidth, thumbHeight, TextureFormat.Rgb8, false);
        try
        {
            for (int y = 0; y < thumbHeight; y++)
            for (int x = 0; x < thumbWidth; x++)
                thumb.SetPixel(
                    x,
                    y,
                    sourceTex.GetPixel(Sampled(x, sourceWidth, thumbWidth), Sampled(y, sourceHeight, thumbHeight))
                );
            thumb.Apply();
            byte[] data = thumb.EncodeToJpg();
            WholeFile.Write(thumbPath, data);
            DebugLog.Info($"data.size = {data.Length / 1024}KB");
        }
        finally
        {
            StageObject.DestroyNow(thumb);
        }
        DebugLog.Info(thumbPath + " => is finish!");
        resultCB?.Invoke(true, thumbPath);
    }

    public static void SaveImageToGallery(
        Texture2D image,
        string album,
        string filename,
        SaveCallback? callback = null
    ) => Gallery.SaveImage(image, album, filename, callback);

    private static string PathOf(string folder, string fileName) => $"{Util.DataPath}{folder}/{fileName}";

    private static void WriteInBackground(string path, byte[] data)
    {
        IDisposable work = StageHost.Current.Work.Begin();
        Task.Run(() =>
        {
            using (work)
                lock (Copying)
                    DebugLog.Guard(() => WholeFile.Write(path, data));
        });
    }

    private static void Load(
        string folder,
        string fileName,
        Action<Texture2D>? loaded,
        Action? noPicture,
        Action? noFile
    )
    {
        if (!File.Exists(PathOf(folder, fileName)))
        {
            noFile?.Invoke();
            return;
        }
        VQ_BinaryConfig
            .GetInstance()
            .LoadBytes(
                folder,
                fileName,
                data =>
                {
                    if (Texture2D.TryDecode(data, out Texture2D? texture) && texture != null)
                        loaded?.Invoke(texture);
                    else
                        noPicture?.Invoke();
                },
                _ => noFile?.Invoke()
            );
    }

    /// <summary>
    /// For a source smaller than its thumbnail the integer step would be 0, so its pixels are repeated.
    /// </summary>
    private static int Sampled(int at, int source, int thumb) =>
        source >= thumb ? at * (source / thumb) : at * source / thumb;

    private static void Fail(string line, Action<bool, string>? resultCB)
    {
        DebugLog.Error(line);
        resultCB?.Invoke(false, "");
    }
}
