using System.Net;
using System.Net.Mime;

namespace VQ.Manager;

/// <summary>
/// Downloads one file into a partial file beside its place and moves it there when it is whole. A marker says to which
/// version the partial file belongs, so that a later attempt, or a later start of the program, can go on with it.
/// Blocks the calling thread.
/// </summary>
public partial class VQ_DownloadFile : IResetable
{
    public const string TempFileExt = ".tempvq";
    public const string VersionFileExt = ".versionvq";
    private const int HTTP_READ_SIZE = 1048576;
    private const int DefaultTimeout = 10000;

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

    /// <summary>Kilobytes per second; 0 or less: no limit.</summary>
    public static int LimitDownloadSpeed
    {
        get => limitDownloadSpeed;
        set => limitDownloadSpeed = value;
    }

    /// <summary>Bytes that came, or, below 0, that were there and had to be given up.</summary>
    public event Action<long>? HttpDownloadSizeEvent;
    public event Action<string, Exception>? HttpWebRequestFailEvent;
    public event Action<string>? HttpWebRequestSuccessEvent;

    /// <summary>Milliseconds until the headers arrive, and for each read after them.</summary>
    public int Timeout { get; private set; }
    public int ReadWriteTimeout { get; private set; }

    /// <summary>Ends what is under way at once, whatever the common state says.</summary>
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
    /// One attempt at the task's next content server. True when all came that the server has. False comes with the fail
    /// event, unless the download was stopped.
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
            GiveUpPartial();
        if (new FileInfo(DownloadFileTempFileName) is { Exists: true } partial)
        {
            long size = GetWebFileSize(url);
            if (partial.Length == size)
                return Settle();
            if (partial.Length > size)
                GiveUpPartial();
            if (size < 0)
                return false;
        }
        try
        {
            return Transfer(url);
        }
        catch (HttpRequestException error) when (error.StatusCode == HttpStatusCode.RequestedRangeNotSatisfiable)
        {
            GiveUpPartial(); // or every attempt would ask the same
            throw;
        }
    }

    private bool Transfer(string url)
    {
        if (!File.Exists(DownloadFileTempFileName))
        {
            FileUtil.CreateDirectory(Path.GetDirectoryName(DownloadFileTempFileName)!);
            WriteVersion();
        }
        // Nobody else may write here: a stopped download can still be at its last block when the next one begins.
        using (
            FileStream file = new(DownloadFileTempFileName, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None, 0)
        )
            if (!CopyHttpToFile(file, url).GetAwaiter().GetResult())
                return false;
        Cancelled.ThrowIfCancellationRequested();
        Settle();
        HttpWebRequestSuccessEvent?.Invoke(url);
        return true;
    }

    /// <summary>
    /// What has another size than the list says never takes the file's place. Its bytes stay in the count, whose sum
    /// then tells.
    /// </summary>
    private bool Settle()
    {
        if (new FileInfo(DownloadFileTempFileName).Length == _DonwloadInfo.Size)
            return Conversion();
        File.Delete(DownloadFileTempFileName);
        FileUtil.DeleteFile(DownloadFileVersionFileName);
        return true;
    }

    /// <summary>Deletes the partial file and its marker; what it held no longer counts as present.</summary>
    private void GiveUpPartial()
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
    /// The size that the server declares or, when it declares none, that of the task. -1 comes with the fail event.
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
    /// A network that wants a login, or a parked address, answers everything with a page of its own and calls that a
    /// success.
    /// </summary>
    private async Task<HttpResponseMessage> Ask(string url, long from)
    {
        HttpResponseMessage response = await FileServer.Get(url, from, Timeout, Cancelled).ConfigureAwait(false);
        long? length = response.Content.Headers.ContentLength;
        bool isPage = response.Content.Headers.ContentType?.MediaType == MediaTypeNames.Text.Html;
        bool mayBeFile =
            length == _DonwloadInfo.Size
            || length == _DonwloadInfo.Size - from
            || Path.GetExtension(_DonwloadInfo.FileName) is ".html" or ".htm";
        if (!isPage || mayBeFile)
            return response;
        response.Dispose();
        throw new HttpRequestException("A web page came in place of the file");
    }

    /// <summary>
    /// Goes on at the end of the partial file, until as many bytes came as the server had declared. False when they are
    /// no longer wanted.
    /// </summary>
    private async Task<bool> CopyHttpToFile(FileStream file, string url)
    {
        long position = file.Seek(0, SeekOrigin.End);
        if (position > 0)
            Log.InfoFormat("[ 断点续传 ] {0}/{1} => {2}", position, _DonwloadInfo.Size, _DonwloadInfo.FileName);
        using HttpResponseMessage response = await Ask(url, position).ConfigureAwait(false);
        if (position > 0 && response.StatusCode != HttpStatusCode.PartialContent)
        {
            // The server sends the whole file, whatever was asked.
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

    /// <summary>A disk that runs full takes a part of the block, which counts as present too.</summary>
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

    /// <summary>Moves a whole partial file into its place. False without one, or without its marker.</summary>
    public bool Conversion()
    {
        if (!File.Exists(DownloadFileTempFileName) || !File.Exists(DownloadFileVersionFileName))
            return false;
        File.Move(DownloadFileTempFileName, DownloadFileName, true);
        File.Delete(DownloadFileVersionFileName);
        return true;
    }

    public VerifyResultE VerifyDownloadInfo()
    {
        FileInfo partial = new(DownloadFileTempFileName);
        // One that is too long would count for bytes of other files.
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
        {
            // A marker may also be left alone, by a kill between the move and its deletion.
            FileUtil.DeleteFile(DownloadFileTempFileName);
            FileUtil.DeleteFile(DownloadFileVersionFileName);
        }
        if (!File.Exists(DownloadFileName))
            return VerifyResultE.Not_Exist;
        return CheckMD5() ? VerifyResultE.Ok : VerifyResultE.MD5_Fail;
    }

    /// <summary>The partial file belongs to this task.</summary>
    public bool CheckVersion() =>
        File.Exists(DownloadFileVersionFileName) && File.ReadAllText(DownloadFileVersionFileName) == VersionInfo;

    public bool CheckMD5()
    {
        FileInfo file = new(DownloadFileName);
        return file.Exists
            && file.Length == _DonwloadInfo.Size
            && Md5Checker.GetMD5(DownloadFileName) == _DonwloadInfo.MD5;
    }

    /// <summary>Written in place: half a marker is a stale one.</summary>
    public void WriteVersion() => File.WriteAllText(DownloadFileVersionFileName, VersionInfo);
}
