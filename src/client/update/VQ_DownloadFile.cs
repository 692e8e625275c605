using System.Net;
using System.Text;

namespace VQ.Manager;

/// <summary>What all downloads of the program do now.</summary>
public enum DownloadStateE : byte { None, Downloading, Stop, Pause }

/// <summary>Downloads one file into a partial file beside its place and moves it there when it is whole. A marker says to which version the
/// partial file belongs, so that a later attempt, or a later start of the program, can go on with it. Blocks the calling thread.</summary>
public class VQ_DownloadFile : IResetable
{
    public const string TempFileExt = ".tempvq", VersionFileExt = ".versionvq";
    private const int HTTP_READ_SIZE = 1048576, DefaultTimeout = 10000;

    private static volatile DownloadStateE downloadState;
    private static volatile int limitDownloadSpeed;
    private static long _S_TotalDownloadReadSize;

    private VQ_DonwloadInfo _DonwloadInfo = new();
    private byte[]? block;
    private string? _DownloadFileTempFileName, _DownloadFileVersionFileName, _DownloadFileName, _VersionInfo;

    static VQ_DownloadFile() => StageHost.HostEnded += () => (DownloadState, LimitDownloadSpeed) = (DownloadStateE.None, 0);

    public VQ_DownloadFile() => SetTimeout();
    public VQ_DownloadFile(VQ_DonwloadInfo info) : this() => _DonwloadInfo = info;

    public static DownloadStateE DownloadState { get => downloadState; set => downloadState = value; }
    /// <summary>Kilobytes per second; 0 or less: no limit.</summary>
    public static int LimitDownloadSpeed { get => limitDownloadSpeed; set => limitDownloadSpeed = value; }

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
    private bool IsWanted => DownloadState == DownloadStateE.Downloading && !Cancelled.IsCancellationRequested;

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

    /// <summary>One attempt at the task's next content server. True when the file is in its place. False comes with the fail event, unless
    /// the download was stopped.</summary>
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
            done = GoOn(url) || Transfer(url);
            if (!done && IsWanted) throw new IOException($"The answer ended before {_DonwloadInfo.FileName} was whole");
        }
        catch (OperationCanceledException) when (Cancelled.IsCancellationRequested) { Log.InfoFormat("[ 强制停止 ] {0}", _DonwloadInfo.FileName); }
        catch (Exception error)
        {
            Log.ErrorFormat("[ Exception ] {0} => {1}", error, url);
            HttpWebRequestFailEvent?.Invoke(url, error);
        }
        Log.InfoFormat("End Download {0} : {1}", done, url);
        return done;
    }

    /// <summary>Looks whether the partial file can be gone on with. True when it was whole already, and is in its place now.</summary>
    private bool GoOn(string url)
    {
        if (!CheckVersion()) GiveUpPartial();
        if (!File.Exists(DownloadFileTempFileName)) return false;
        long size, there = new FileInfo(DownloadFileTempFileName).Length;
        try { size = GetWebFileSize(url); }
        catch (Exception) when (!Cancelled.IsCancellationRequested)
        {
            GiveUpPartial();
            throw;
        }
        if (there > size) GiveUpPartial();
        return there == size && Conversion();
    }

    private bool Transfer(string url)
    {
        if (!File.Exists(DownloadFileTempFileName))
        {
            FileUtil.CreateDirectory(Path.GetDirectoryName(DownloadFileTempFileName)!);
            WriteVersion();
        }
        // Nobody else may write here: a stopped download can still be at its last block when the next one begins.
        using (FileStream file = new(DownloadFileTempFileName, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None, 0))
            if (!CopyHttpToFile(file, url).GetAwaiter().GetResult()) return false;
        Cancelled.ThrowIfCancellationRequested();
        Conversion();
        HttpWebRequestSuccessEvent?.Invoke(url);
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
            if (lost > 0) HttpDownloadSizeEvent?.Invoke(-lost);
        }
        FileUtil.DeleteFile(DownloadFileVersionFileName);
    }

    /// <summary>The size that the server declares or, when it declares none, that of the task.</summary>
    public long GetWebFileSize(string url)
    {
        using HttpResponseMessage response = FileServer.Get(url, 0, Timeout, Cancelled).GetAwaiter().GetResult();
        return response.Content.Headers.ContentLength ?? _DonwloadInfo.Size;
    }

    /// <summary>Goes on at the end of the partial file. True when as many bytes came as the server had declared.</summary>
    private async Task<bool> CopyHttpToFile(FileStream file, string url)
    {
        long position = file.Seek(0, SeekOrigin.End);
        if (position > 0) Log.InfoFormat("[ 断点续传 ] {0}/{1} => {2}", position, _DonwloadInfo.Size, _DonwloadInfo.FileName);
        using HttpResponseMessage response = await FileServer.Get(url, position, Timeout, Cancelled).ConfigureAwait(false);
        if (position > 0 && response.StatusCode != HttpStatusCode.PartialContent)
        {
            // The server sends the whole file, whatever was asked.
            HttpDownloadSizeEvent?.Invoke(-position);
            file.SetLength(0);
            position = file.Seek(0, SeekOrigin.Begin);
        }
        long end = response.Content.Headers.ContentLength is { } left ? position + left : _DonwloadInfo.Size;
        if (position == end) return true;

        using Stream body = await response.Content.ReadAsStreamAsync(Cancelled).ConfigureAwait(false);
        using CancellationTokenSource limit = CancellationTokenSource.CreateLinkedTokenSource(Cancelled);
        block ??= new byte[HTTP_READ_SIZE];
        long start = Environment.TickCount64;
        Interlocked.Exchange(ref _S_TotalDownloadReadSize, 0);
        while (await Read(body, block, limit).ConfigureAwait(false) is > 0 and var read)
        {
            file.Write(block, 0, read);
            HttpDownloadSizeEvent?.Invoke(read);
            position += read;
            if (position == end) return true;
            if (!IsWanted)
            {
                Log.InfoFormat("[ 强制停止 ] {0}", _DonwloadInfo.FileName);
                return false;
            }
            if (LimitDownloadSpeed is > 0 and var most && Interlocked.Add(ref _S_TotalDownloadReadSize, read) / 1024 * 1000 / Math.Max(1, Environment.TickCount64 - start) > most)
                await Task.Delay(1000, Cancelled).ConfigureAwait(false);
        }
        return false;
    }

    private async ValueTask<int> Read(Stream body, byte[] block, CancellationTokenSource limit)
    {
        limit.CancelAfter(ReadWriteTimeout);
        try { return await body.ReadAsync(block, limit.Token).ConfigureAwait(false); }
        catch (OperationCanceledException) when (!Cancelled.IsCancellationRequested) { throw new TimeoutException($"No data within {ReadWriteTimeout} ms"); }
        finally { limit.CancelAfter(System.Threading.Timeout.Infinite); }
    }

    /// <summary>Moves a whole partial file into its place. False without one, or without its marker.</summary>
    public bool Conversion()
    {
        if (!File.Exists(DownloadFileTempFileName) || !File.Exists(DownloadFileVersionFileName)) return false;
        File.Move(DownloadFileTempFileName, DownloadFileName, true);
        File.Delete(DownloadFileVersionFileName);
        return true;
    }

    public VerifyResultE VerifyDownloadInfo()
    {
        FileInfo partial = new(DownloadFileTempFileName);
        if (partial.Exists && CheckVersion())
        {
            if (partial.Length != _DonwloadInfo.Size)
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
        if (!File.Exists(DownloadFileName)) return VerifyResultE.Not_Exist;
        return CheckMD5() ? VerifyResultE.Ok : VerifyResultE.MD5_Fail;
    }

    /// <summary>The partial file belongs to this task.</summary>
    public bool CheckVersion() => File.Exists(DownloadFileVersionFileName) && File.ReadAllText(DownloadFileVersionFileName) == VersionInfo;

    public bool CheckMD5()
    {
        FileInfo file = new(DownloadFileName);
        return file.Exists && file.Length == _DonwloadInfo.Size && Md5Checker.GetMD5(DownloadFileName) == _DonwloadInfo.MD5;
    }

    public void WriteVersion() => WholeFile.Write(DownloadFileVersionFileName, Encoding.UTF8.GetBytes(VersionInfo));
}
