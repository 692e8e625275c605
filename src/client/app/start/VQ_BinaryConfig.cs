using System.Collections;
using Stage.Web;

/// <summary>
/// Reads packaged files that an update may have replaced; the copy in the data folder takes precedence. Callbacks run
/// on the main thread, in a later frame.
/// </summary>
public partial class VQ_BinaryConfig : VQ_SingletonSceneObject<VQ_BinaryConfig>
{
    public void LoadBytes(string prefix, string name, Action<byte[]>? succeed, Action<string>? failure) =>
        StartRoutine(LoadDataBytes(prefix, name, succeed, failure));

    public void LoadText(string prefix, string name, Action<string>? succeed, Action<string>? failure) =>
        StartRoutine(LoadDataText(prefix, name, succeed, failure));

    public IEnumerator LoadDataBytes(string prefix, string name, Action<byte[]>? succeed, Action<string>? failure) =>
        Load(AddressOf(prefix, name), request => succeed?.Invoke(request.Data), failure);

    public IEnumerator LoadDataText(string prefix, string name, Action<string>? succeed, Action<string>? failure) =>
        Load(AddressOf(prefix, name), request => succeed?.Invoke(request.Text), failure);

    /// <summary>Reads the packaged copy even if the data folder has one.</summary>
    public void LoadPackagedBytes(string prefix, string name, Action<byte[]>? succeed, Action<string>? failure) =>
        StartRoutine(
            Load(VQ_Base.GetStreamingAssetsFilePath(name, prefix), request => succeed?.Invoke(request.Data), failure)
        );

    public void LoadPackagedText(string prefix, string name, Action<string>? succeed, Action<string>? failure) =>
        StartRoutine(
            Load(VQ_Base.GetStreamingAssetsFilePath(name, prefix), request => succeed?.Invoke(request.Text), failure)
        );

    /// <summary>
    /// Call this if a loaded file turns out to be damaged. One in the data folder is then fetched again. Returns true if
    /// a packaged copy can serve until then.
    /// </summary>
    internal static bool ReportDamaged(string prefix, string name)
    {
        string own = OwnPath(prefix, name);
        if (!File.Exists(own))
            return false;
        DamagedFile.Report(own);
        return File.Exists(FileAddress.Resolve(VQ_Base.GetStreamingAssetsFilePath(name, prefix)));
    }

    private static string OwnPath(string prefix, string name) => $"{Util.DataPath}{prefix}/{name}";

    private static string AddressOf(string prefix, string name)
    {
        string own = OwnPath(prefix, name);
        return File.Exists(own) ? "file:///" + own : VQ_Base.GetStreamingAssetsFilePath(name, prefix);
    }

    private static IEnumerator Load(string address, Action<WebRequest> succeed, Action<string>? failure)
    {
        using WebRequest request = WebRequest.Get(address);
        int asked = Time.FrameCount;
        yield return request.Send();
        while (Time.FrameCount == asked)
            yield return null;
        if (request.Error.Length == 0)
            succeed(request);
        else
            failure?.Invoke(request.Error);
    }
}
