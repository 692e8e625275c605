using System.Globalization;

namespace VQ.Manager;

/// <summary>The result of verifying a file on disk.</summary>
public enum VerifyResultE : byte
{
    None,
    MD5_Fail,
    Not_Exist,
    Version_Fail,
    Ok,
    Temp_File,
}

/// <summary>One file to download: what it is, where it goes, and which content servers to ask in turn.</summary>
public class VQ_DonwloadInfo
{
    private List<string>? _CDNS;

    /// <summary>The path relative to both the local and the remote root.</summary>
    public string FileName { get; set; } = "";
    public string MD5 { get; set; } = "";
    public long Size { get; set; }
    public string Version { get; set; } = "";
    public string SaveRootPath { get; set; } = "";

    /// <summary>The part of the URL between the content server's address and the file name.</summary>
    public string RemoteRootPath { get; set; } = "";
    public VerifyResultE VerifyResult { get; set; }
    public long TempFileSize { get; set; }

    /// <summary>The next content server to ask.</summary>
    public int UrlIndex { get; set; }

    /// <summary>
    /// Fills this task from a list entry. The server has the file in the folder of the version that last changed it.
    /// </summary>
    internal VQ_DonwloadInfo Describe(VQ_DownloadFileData data, string rootPath, string platformName)
    {
        FileName = data.name;
        MD5 = data.md5;
        Size = data.size;
        Version = data.version.ToString(CultureInfo.InvariantCulture);
        RemoteRootPath = $"{rootPath}/{platformName}/{Version}";
        return this;
    }

    public void SetCDN(List<string> cdns) => (_CDNS, UrlIndex) = (cdns, 0);

    public int GetCDNCount() => _CDNS?.Count ?? 0;

    /// <summary>Moves on to the next server. Returns false once all have been tried.</summary>
    public bool NextUrl(out string url)
    {
        url = GetUrl();
        if (UrlIndex >= GetCDNCount())
            return false;
        UrlIndex++;
        return true;
    }

    public string GetUrl() =>
        UrlIndex < GetCDNCount() ? $"{_CDNS![UrlIndex]}/{RemoteRootPath}/{FileServer.EscapePath(FileName)}" : FileName;
}
