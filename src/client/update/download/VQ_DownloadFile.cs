using System.Net;
using System.Net.Mime;

namespace VQ.Manager;

/// <summary>
/// Downloads one file into a partial file next to its destination, and renames it when complete. A marker file records
/// the partial file's version, so that a later attempt or start can resume it. It stays beside the complete file until
/// verification has found the content right. Blocks the calling thread.
/// </summary>
public partial class VQ_DownloadFile : IResetable
{
    public const string TempFileExt = ".tempvq";
    public const string VersionFileExt = ".versionvq";
    private const int HTTP_READ_SIZE = 1048576;
    private const int DefaultTimeout = 10000;
    private const string EmptyMD5 = "d41d8cd98f00b204e9800998ecf8427e";

    [PerHost]
    private static volatile DownloadStateE downloadState;

    [PerHost]
    private static volatile int limitDownloadSpeed;

    private VQ_DonwloadInfo _DonwloadInfo = new();
    private byte[]? block;
    private string? _DownloadFileTempFileName;
    private string? _DownloadFileVersionFileName;
    private string? _DownloadFileName;
    private string? _VersionInfo;

    public VQ_DownloadFile() => SetTimeout();

    public VQ_DownloadFile(VQ_DonwloadInfo info)
        : this() => _DonwloadInfo = info;

    public static DownloadStateE DownloadState
    {
        get => downloadState;
        set => downloadState = value;
    }

    /// <summary>Kilobytes per second. Zero or less means no limit.</summary>
    public static int LimitDownloadSpeed
    {
        get => limitDownloadSpeed;
        set => limitDownloadSpeed = value;
    }

    /// <summary>Reports bytes received, or as a negative number bytes that were discarded.</summary>
    public event Action<long>? HttpDownloadSizeEvent;
    public event Action<string, Exception>? HttpWebRequestFailEvent;
    public event Action<string>? HttpWebRequestSuccessEvent;

    /// <summary>The time-out in milliseconds for the headers, and for each read after them.</summary>
    public int Timeout { get; private set; }
    public int ReadWriteTimeout { get; private set; }

    /// <summary>Aborts this download at once, regardless of the shared download state.</summary>
    internal CancellationToken Cancelled { get; set; }

    public string DownloadFileTempFileName => _DownloadFileTempFileName ??= DownloadFileName + TempFileExt;
    public string DownloadFileVersionFileName => _DownloadFileVersionFileName ??= DownloadFileName + VersionFileExt;
    public string DownloadFileName => _DownloadFileName ??= $"{_DonwloadInfo.SaveRootPath}/{_DonwloadInfo.FileName}";
    public string VersionInfo => _VersionInfo ??= $"{_DonwloadInfo.Version}=>{_DonwloadInfo.MD5}";

    private static VQ_LogManager Log => VQ_LogManager.GetInstance();
    internal bool IsWanted => DownloadState == DownloadStateE.Downloading && !Cancelled.IsCancellationRequested;

    public void SetDownloadInfo(VQ_DonwloadInfo info) => _DonwloadInfo = info;

    private void SetTimeout()
    {
        General? general = VQ_VersionManager.GetInstance().VersionInfo?.General;
        Timeout = Milliseconds(general?.HttpTimeout);
        ReadWriteTimeout = Milliseconds(general?.HttpReadWriteTimeoutTimeout);
        static int Milliseconds(int? seconds) => seconds > 0 ? seconds.Value * 1000 : DefaultTimeout;
    }

    public void New() { }

    public void Reset()
    {
        _DownloadFileTempFileName = _DownloadFileVersionFileName = _DownloadFileName = _VersionInfo = null;
        HttpDownloadSizeEvent = null;
        HttpWebRequestFailEvent = null;
        HttpWebRequestSuccessEvent = null;
    }

    /// <summary>
    /// Makes one attempt with the task's next content server. Returns true if the whole response arrived. On failure it
    /// raises the fail event, unless the download was stopped.
    /// </summary>
    public bool Download()
    {
        if (!_DonwloadInfo.NextUrl(out string url))
        {
            Log.ErrorFormat("[ 获取URL失败 ] {0}", _DonwloadInfo.FileName);
            return false;
        }
        Log.InfoFormat("Strat Download : {0}:", url);
        bool done = false;
        try
        {
            done = Attempt(url);
        }
        catch (Exception) when (Cancelled.IsCancellationRequested)
        {
            Log.InfoFormat("[ 强制停止 ] {0}", _DonwloadInfo.FileName);
        }
        catch (Exception error)
        {
            Log.ErrorFormat("[ Exception ] {0} => {1}", error, url);
            HttpWebRequestFailEvent?.Invoke(url, error);
        }
        Log.InfoFormat("End Download {0} : {1}", done, url);
        return done;
    }

    private bool Attempt(string url)
    {
        if (!CheckVersion())
            DiscardPartial();
        if (new FileInfo(DownloadFileTempFileName) is { Exists: true, Length: > 0 } partial)
        {
            if (GetWebFileSize(url) < 0)
                return false; // what has arrived stays for the next attempt
            if (partial.Length == _DonwloadInfo.Size)
                return Conversion();
            if (partial.Length > _DonwloadInfo.Size)
                DiscardPartial();
        }
        try
        {
            return Transfer(url);
        }
        catch (HttpRequestException error) when (error.StatusCode == HttpStatusCode.RequestedRangeNotSatisfiable)
        {
            DiscardPartial(); // or every attempt would ask the same
            throw;
        }
    }

    private bool Transfer(string url)
    {
        if (!File.Exists(DownloadFileTempFileName))
        {
            FileUtil.CreateFolderFor(DownloadFileTempFileName);
            WriteVersion();
        }
        // Open the file exclusively: a stopped download may still be writing its last block when the next one starts.
        using (
            FileStream file = new(DownloadFileTempFileName, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None, 0)
        )
            if (!CopyHttpToFile(file, url).GetAwaiter().GetResult())
                return false;
        Cancelled.ThrowIfCancellationRequested();
        Conversion();
        HttpWebRequestSuccessEvent?.Invoke(url);
        return true;
    }

    /// <summary>Deletes the partial file and its marker, and subtracts its bytes from the progress.</summary>
    private void DiscardPartial()
    {
        FileInfo partial = new(DownloadFileTempFileName);
        if (partial.Exists)
        {
            long lost = partial.Length;
            partial.Delete();
            if (lost > 0)
                HttpDownloadSizeEvent?.Invoke(-lost);
        }
        FileUtil.DeleteFile(DownloadFileVersionFileName);
    }

    /// <summary>
    /// Returns the Content-Length, or the task's size if the server sends none. On failure it raises the fail event and
    /// returns -1.
    /// </summary>
    public long GetWebFileSize(string url)
    {
        try
        {
            using HttpResponseMessage response = Ask(url, 0).GetAwaiter().GetResult();
            return response.Content.Headers.ContentLength ?? _DonwloadInfo.Size;
        }
        catch (Exception error) when (!Cancelled.IsCancellationRequested)
        {
            Log.ErrorFormat("[ GetWebFileSize Exception ] {0} => {1}", error, url);
            HttpWebRequestFailEvent?.Invoke(url, error);
            return -1;
        }
    }

    /// <summary>
    /// Rejects a file of another size than listed, and the HTML page that a captive portal or parked domain returns
    /// with a success status.
    /// </summary>
    private async Task<HttpResponseMessage> Ask(string url, long from)
    {
        HttpResponseMessage response = await FileServer.Get(url, from, Timeout, Cancelled).ConfigureAwait(false);
        long? length = response.Content.Headers.ContentLength;
        long expected = _DonwloadInfo.Size - (response.StatusCode == HttpStatusCode.PartialContent ? from : 0);
        if (length == expected)
            return response;
        bool isPage =
            response.Content.Headers.ContentType?.MediaType == MediaTypeNames.Text.Html
            && Path.GetExtension(_DonwloadInfo.FileName) is not (".html" or ".htm");
        if (length is null && !isPage)
            return response;
        response.Dispose();
        throw isPage
            ? new HttpRequestException(HttpRequestError.InvalidResponse, "A web page came in place of the file")
            : new WrongFileException($"The server has {length} bytes in place of {expected}");
    }

    /// <summary>
    /// Appends to the partial file until the declared length has arrived. Returns false if the download was stopped.
    /// </summary>
    private async Task<bool> CopyHttpToFile(FileStream file, string url)
    {
        long position = file.Seek(0, SeekOrigin.End);
        if (position > 0)
            Log.InfoFormat("[ 断点续传 ] {0}/{1} => {2}", position, _DonwloadInfo.Size, _DonwloadInfo.FileName);
        using HttpResponseMessage response = await Ask(url, position).ConfigureAwait(false);
        if (position > 0 && response.StatusCode != HttpStatusCode.PartialContent)
        {
            // The server ignored the range and sends the whole file.
            file.SetLength(0);
            HttpDownloadSizeEvent?.Invoke(-position);
            position = 0;
        }
        long left = response.Content.Headers.ContentLength ?? _DonwloadInfo.Size - position;
        long start = Environment.TickCount64;
        long limited = 0;

        using Stream body = await response.Content.ReadAsStreamAsync(Cancelled).ConfigureAwait(false);
        using CancellationTokenSource limit = CancellationTokenSource.CreateLinkedTokenSource(Cancelled);
        block ??= new byte[HTTP_READ_SIZE];
        while (left > 0)
        {
            int read = await FileServer
                .Read(body, block.AsMemory(0, (int)Math.Min(left, block.Length)), ReadWriteTimeout, limit)
                .ConfigureAwait(false);
            Append(file, block.AsSpan(0, read));
            left -= read;
            if (left == 0)
                break;
            if (!IsWanted)
            {
                Log.InfoFormat("[ 强制停止 ] {0}", _DonwloadInfo.FileName);
                return false;
            }
            if (LimitDownloadSpeed <= 0)
                continue;
            limited += read;
            long kilobytesPerSecond = limited / 1024 * 1000 / Math.Max(1, Environment.TickCount64 - start);
            if (kilobytesPerSecond > LimitDownloadSpeed)
                await Task.Delay(1000, Cancelled).ConfigureAwait(false);
        }
        return true;
    }

    /// <summary>If the disk fills up, the part of the block that was written still counts as progress.</summary>
    private void Append(FileStream file, ReadOnlySpan<byte> bytes)
    {
        Cancelled.ThrowIfCancellationRequested();
        long before = file.Position;
        try
        {
            file.Write(bytes);
        }
        catch (IOException)
        {
            HttpDownloadSizeEvent?.Invoke(file.Length - before);
            throw;
        }
        HttpDownloadSizeEvent?.Invoke(bytes.Length);
    }

    /// <summary>
    /// Renames a complete partial file to its destination. Returns false if it or its marker is missing.
    /// </summary>
    public bool Conversion()
    {
        if (!File.Exists(DownloadFileTempFileName) || !File.Exists(DownloadFileVersionFileName))
            return false;
        FileUtil.Replace(DownloadFileName, DownloadFileTempFileName);
        return true;
    }

    public VerifyResultE VerifyDownloadInfo()
    {
        FileInfo partial = new(DownloadFileTempFileName);
        // An oversized partial file would inflate the progress and hide other files' missing bytes.
        if (partial.Exists && partial.Length <= _DonwloadInfo.Size && CheckVersion())
        {
            if (partial.Length < _DonwloadInfo.Size)
            {
                _DonwloadInfo.TempFileSize = partial.Length;
                return VerifyResultE.Temp_File;
            }
            Conversion();
        }
        else
            FileUtil.DeleteFile(DownloadFileTempFileName);
        // Missing files are recognised by their bytes, so an empty one would never be downloaded.
        if (_DonwloadInfo is { Size: 0, MD5: EmptyMD5 } && !CheckMD5())
            WholeFile.Write(DownloadFileName, "");
        bool exists = File.Exists(DownloadFileName);
        if (exists && !CheckMD5())
            return VerifyResultE.MD5_Fail;
        FileUtil.DeleteFile(DownloadFileVersionFileName);
        return exists ? VerifyResultE.Ok : VerifyResultE.Not_Exist;
    }

    /// <summary>Returns true if the partial file's marker matches this task.</summary>
    public bool CheckVersion() =>
        File.Exists(DownloadFileVersionFileName) && File.ReadAllText(DownloadFileVersionFileName) == VersionInfo;

    public bool CheckMD5() => Md5Checker.IsWhole(DownloadFileName, _DonwloadInfo.Size, _DonwloadInfo.MD5);

    /// <summary>Writes the marker. This need not be atomic, because a truncated marker just does not match.</summary>
    public void WriteVersion() => File.WriteAllText(DownloadFileVersionFileName, VersionInfo);
}
