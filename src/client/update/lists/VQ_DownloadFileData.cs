using System.Globalization;

namespace VQ.Manager;

/// <summary>One entry of a file list: "name|md5|size|batch|extension|hash".</summary>
public class VQ_DownloadFileData
{
    internal const string VersionMark = "#version";
    internal const string ActionArchive = "ActionData/ActionData.zip";

    /// <summary>Path below the data folder.</summary>
    public string name { get; set; } = "";
    public string md5 { get; set; } = "";
    public long size { get; set; }

    /// <summary>The update round that fetches the file.</summary>
    public int batch { get; set; }

    /// <summary>The extension, without its dot.</summary>
    public string extersion { get; set; } = "";
    public string hash { get; set; } = "";

    /// <summary>The resource version of the list block that contains the entry. It is not part of the line.</summary>
    public int version { get; set; }

    public VQ_DownloadFileData() { }

    public VQ_DownloadFileData(string str, int version) => CloneWith(str, version);

    public VQ_DownloadFileData(VQ_DownloadFileData data) => CloneWith(data);

    public static VQ_DownloadFileData New(string str, int version) => new(str, version);

    /// <summary>
    /// True for a zip file that is extracted after its download. The action archive is used without extraction.
    /// </summary>
    public bool IsZipToUnpack => extersion == "zip" && name != ActionArchive;

    /// <summary>Fields that the line lacks stay as they are; a line that is only a name changes nothing else.</summary>
    public VQ_DownloadFileData CloneWith(string str, int version)
    {
        string[] fields = str.Split('|');
        name = fields[0];
        if (fields.Length < 2)
            return this;
        md5 = fields[1].Trim();
        if (fields.Length > 2)
            size = long.TryParse(fields[2], CultureInfo.InvariantCulture, out long bytes) ? bytes : 0;
        if (fields.Length > 3)
            batch = int.TryParse(fields[3], CultureInfo.InvariantCulture, out int round) ? round : 0;
        if (fields.Length > 4)
            extersion = fields[4];
        if (fields.Length > 5)
            hash = fields[5];
        this.version = version;
        return this;
    }

    public VQ_DownloadFileData CloneWith(VQ_DownloadFileData data)
    {
        name = data.name;
        md5 = data.md5;
        size = data.size;
        batch = data.batch;
        extersion = data.extersion;
        hash = data.hash;
        version = data.version;
        return this;
    }

    /// <summary>Formats the entry as a line. Pass -1 to keep its own batch.</summary>
    public string GetInfo(int setBatch) =>
        name.Contains(VersionMark)
            ? name
            : $"{name}|{md5}|{size}|{(setBatch == -1 ? batch : setBatch)}|{extersion}|{hash}";

    public override string ToString() =>
        JsonText.Write(
            new OrderedDictionary<string, object?>
            {
                [nameof(name)] = name,
                [nameof(md5)] = md5,
                [nameof(size)] = size,
                [nameof(batch)] = batch,
                [nameof(extersion)] = extersion,
                [nameof(hash)] = hash,
                [nameof(version)] = version,
            }
        );

    public void DebugLog() => Stage.DebugLog.Info(ToString());
}
