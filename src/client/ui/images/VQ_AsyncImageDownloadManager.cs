using System.Collections;
using System.Globalization;
using Stage.UI;
using Stage.Web;

/// <summary>
/// Loads pictures from the web into UI images, with a memory cache and a disk cache that are never pruned. If a load
/// fails, the image keeps its sprite and the next request tries again.
/// </summary>
public partial class VQ_AsyncImageDownloadManager : ScriptComponent
{
    [PerHost]
    private static VQ_AsyncImageDownloadManager? instance;

    /// <summary>The memory cache, by the hash of the URL.</summary>
    private readonly Dictionary<int, Sprite> m_dicHeadSpr = [];

    /// <summary>
    /// The number of the request that each image is waiting for. A slower, older request must not fill a recycled cell.
    /// </summary>
    private readonly Dictionary<Image, int> latestRequests = new(ReferenceEqualityComparer.Instance);
    private int requestCount;

    public static VQ_AsyncImageDownloadManager Instance
    {
        get
        {
            if (instance != null)
                return instance;
            SceneObject owner = new(nameof(VQ_AsyncImageDownloadManager));
            KeepAcrossScenes(owner);
            instance = owner.AddComponent<VQ_AsyncImageDownloadManager>();
            instance.Init();
            return instance;
        }
    }

    /// <summary>The folder of the disk cache.</summary>
    public string path => Application.PersistentDataPath + "/ImageCache/";

    public static VQ_AsyncImageDownloadManager GetInstance() => Instance;

    public bool Init()
    {
        Directory.CreateDirectory(path);
        return true;
    }

    public void StartUp() { }

    /// <summary>
    /// Shows the picture in the image, immediately if it is in memory. Any earlier request for this image no longer
    /// fills it, even if the new URL is blank.
    /// </summary>
    public void SetAsyncImage(string? url, Image? image)
    {
        if (image == null)
            return;
        latestRequests.Remove(image);
        if (string.IsNullOrWhiteSpace(url))
            return;
        int key = KeyOf(url);
        if (m_dicHeadSpr.TryGetValue(key, out Sprite? cached) && cached != null)
            image.Sprite = cached;
        else
            StartRoutine(Load(url, key, image, latestRequests[image] = ++requestCount));
    }

    private IEnumerator Load(string url, int key, Image image, int request)
    {
        string file = path + key.ToString(CultureInfo.InvariantCulture) + ".txt";
        Texture2D? texture = null;
        if (File.Exists(file))
        {
            using WebRequest read = WebRequest.Get("file:///" + file).Send();
            yield return read;
            texture = Decode(read);
            if (texture == null)
                TryFileOperation(() => File.Delete(file));
        }
        if (texture == null)
        {
            using WebRequest download = WebRequest.Get(url).Send();
            yield return download;
            texture = Decode(download);
            if (texture != null)
                TryFileOperation(() => WholeFile.Write(file, texture.EncodeToPng()));
        }

        bool isLatest = latestRequests.GetValueOrDefault(image) == request && latestRequests.Remove(image);
        if (texture == null)
            yield break;
        Sprite sprite = Sprite.Create(texture, new(0f, 0f, texture.Width, texture.Height), Vector2.Zero);
        m_dicHeadSpr[key] = sprite;
        if (isLatest && image != null)
            image.Sprite = sprite;
    }

    private static Texture2D? Decode(WebRequest finished)
    {
        if (
            !string.IsNullOrWhiteSpace(finished.Error)
            || !Texture2D.TryDecode(finished.Data, out Texture2D? texture, allowTruncated: false)
        )
            return null;
        texture!.WrapMode = TextureWrap.Clamp;
        return texture;
    }

    /// <summary>A full or read-only disk must not prevent the picture from being shown.</summary>
    private static void TryFileOperation(Action operation)
    {
        try
        {
            operation();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Warn($"The image cache cannot be updated: {error.Message}");
        }
    }

    /// <summary>
    /// Hashes a URL. The result names the cache file, so it must be the same in every run and version.
    /// </summary>
    private static int KeyOf(string url)
    {
        Span<int> hashes = [5381, 5381];
        for (int i = 0; i < url.Length && url[i] != '\0'; i++)
            hashes[i % 2] = unchecked(hashes[i % 2] * 33) ^ url[i];
        return unchecked(hashes[0] + hashes[1] * 1566083941);
    }
}
