using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using DeviceGallery;

namespace VQ.SDK;

/// <summary>Facts of device and network, and the pictures that players share.</summary>
public static class SDKTool
{
    private const string ShareFolder = "ShareImage", CaptureFolder = "tmpcapture";

    /// <summary>The device's own IPv4 address, or "null".</summary>
    public static string GetUserIP()
    {
        string result = "";
        try
        {
            result = NetworkInterface.GetAllNetworkInterfaces().Where(network => network.Supports(NetworkInterfaceComponent.IPv4))
                .SelectMany(network => network.GetIPProperties().UnicastAddresses)
                .LastOrDefault(address => address.Address.AddressFamily == AddressFamily.InterNetwork)?.Address.ToString() ?? "";
        }
        catch (Exception error) { SDKLogger.ExcName(nameof(SDKTool), error); }
        if (result.Length == 0) result = LastOfHostName();
        if (result.Length == 0) result = "null";
        SDKLogger.InfoName(nameof(SDKTool), "GetUserIP = {0}", result);
        return result;
    }

    private static string LastOfHostName()
    {
        try
        {
            IPAddress[] addressList = Dns.GetHostAddresses(Dns.GetHostName());
            SDKLogger.InfoName(nameof(SDKTool), "addressList.Length = {0}", addressList.Length);
            foreach (IPAddress address in addressList) SDKLogger.InfoName(nameof(SDKTool), "address = {0}", address);
            return addressList.Length >= 2 ? addressList[^1].ToString() : "";
        }
        catch (Exception error)
        {
            SDKLogger.ExcName(nameof(SDKTool), error);
            return "";
        }
    }

    public static string GetUserDevice() => SystemInfo.DeviceModel;
    public static string GetUserOS() => SystemInfo.OperatingSystem;

    /// <summary>Seconds since 1970; a date outside 32 bits is an error.</summary>
    public static int GetTimestamp(DateTime date) => Convert.ToInt32((date - DateTime.UnixEpoch).TotalSeconds);
    public static int GetTimestampNow() => GetTimestamp(DateTime.UtcNow);

    public static int GetRandomNumber() => Random.Shared.Next(1, 99999999);

    public static string GetLowerMD5(string? str) => string.IsNullOrEmpty(str) ? "" : Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(str)));

    /// <summary>The first address of the URL's host, or the text of what went wrong.</summary>
    public static string UrlToIp(string url)
    {
        try
        {
            IPAddress[] found = Dns.GetHostAddresses(new Uri(url).Host);
            return found.Length > 0 ? found[0].ToString() : throw new InvalidOperationException("获取IP失败");
        }
        catch (Exception error)
        {
            DebugLog.Error("url error " + error.Message);
            return error.ToString();
        }
    }

    /// <summary>All addresses of the URL's host, each after a ";".</summary>
    public static string UrlToIp_New(string? url)
    {
        if (string.IsNullOrEmpty(url)) return "";
        try
        {
            string host = new Uri(url).Host;
            return host.Length == 0 ? "" : string.Concat(Dns.GetHostAddresses(host).Select(address => ";" + address));
        }
        catch (Exception error)
        {
            DebugLog.Error(error);
            return "";
        }
    }

    public static string GetShareImagePath(string fileName) => $"{Util.DataPath}{ShareFolder}/{fileName}";
    public static string GetScreenShotPath(string fileName) => $"{Util.DataPath}{CaptureFolder}/{fileName}";

    /// <summary>Copies a packaged share image into the data folder, unless it is there. The writing goes on in the background.</summary>
    public static void PrepareShareImagePath(string fileName)
    {
        string path = GetShareImagePath(fileName);
        if (File.Exists(path))
        {
            DebugLog.Info(path + " => is Exists!");
            return;
        }
        VQ_BinaryConfig.GetInstance().LoadBytes(ShareFolder, fileName, data =>
        {
            DebugLog.Info($"{fileName} Data.Length = {data.Length}");
            IDisposable work = StageHost.Current.Work.Begin();
            Task.Run(() =>
            {
                using (work) DebugLog.Guard(() => WholeFile.Write(path, data));
            });
        }, null);
    }

    public static void LoadTexture2DFromFile(string fileName, int width, int height, Action<Texture2D>? successCB, Action? failureCB) =>
        Load(ShareFolder, GetShareImagePath(fileName), fileName, successCB, failureCB);

    public static void LoadScreenShotFromFile(string fileName, int width, int height, Action<Texture2D>? successCB, Action? failureCB) =>
        Load(CaptureFolder, GetScreenShotPath(fileName), fileName, successCB, failureCB);

    /// <summary>The picture's own size counts, whatever the caller expects.</summary>
    private static void Load(string folder, string path, string fileName, Action<Texture2D>? successCB, Action? failureCB)
    {
        if (!File.Exists(path))
        {
            failureCB?.Invoke();
            return;
        }
        VQ_BinaryConfig.GetInstance().LoadBytes(folder, fileName, data =>
        {
            if (Texture2D.TryDecode(data, out Texture2D? texture) && texture != null) successCB?.Invoke(texture);
            else failureCB?.Invoke();
        }, _ => failureCB?.Invoke());
    }

    /// <param name="resultCB">Success, and the thumbnail's path.</param>
    public static void CreateThumbImageFromFile(string fileName, int sourceWidth, int sourceHeight, int thumbWidth, int thumbHeight, Action<bool, string>? resultCB)
    {
        // A ".jpg" gets the ending twice; whoever looks for the thumbnail knows it by that name.
        string thumbPath = GetShareImagePath(fileName.Replace(".jpg", "_thumb.png").Replace(".png", "_thumb.png"));
        if (File.Exists(thumbPath))
        {
            DebugLog.Info(thumbPath + " => Delete!");
            File.Delete(thumbPath);
        }
        LoadTexture2DFromFile(fileName, sourceWidth, sourceHeight,
            texture => CreateThumbImageFromTexture2D(texture, sourceWidth, sourceHeight, thumbWidth, thumbHeight, thumbPath, resultCB),
            () =>
            {
                DebugLog.Error("CreateThumbImageFromFile failureCB!");
                resultCB?.Invoke(false, "");
            });
    }

    /// <summary>Samples every n-th pixel, without filtering. The bytes are JPEG whatever the path ends with.</summary>
    public static void CreateThumbImageFromTexture2D(Texture2D sourceTex, int sourceWidth, int sourceHeight, int thumbWidth, int thumbHeight, string thumbPath, Action<bool, string>? resultCB)
    {
        if (thumbWidth <= 0 || thumbHeight <= 0)
        {
            DebugLog.Error(thumbPath + " => is failure!");
            resultCB?.Invoke(false, "");
            return;
        }
        Texture2D thumb = new(thumbWidth, thumbHeight, TextureFormat.Rgb8, false);
        for (int y = 0; y < thumbHeight; y++)
            for (int x = 0; x < thumbWidth; x++)
                thumb.SetPixel(x, y, sourceTex.GetPixel(Source(x, sourceWidth, thumbWidth), Source(y, sourceHeight, thumbHeight)));
        thumb.Apply();
        byte[] data = thumb.EncodeToJpg();
        StageObject.DestroyNow(thumb);
        WholeFile.Write(thumbPath, data);
        DebugLog.Info($"data.size = {data.Length / 1024}KB");
        DebugLog.Info(thumbPath + " => is finish!");
        resultCB?.Invoke(true, thumbPath);
    }

    /// <summary>A source smaller than its thumbnail has no whole step; its pixels repeat.</summary>
    private static int Source(int at, int source, int thumb) => source >= thumb ? at * (source / thumb) : at * source / thumb;

    public static void SaveImageToGallery(Texture2D image, string album, string filename, SaveCallback? callback = null) => Gallery.SaveImage(image, album, filename, callback);
}
