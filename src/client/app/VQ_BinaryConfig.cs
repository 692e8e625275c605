using System.Collections;
using Stage.Web;

/// <summary>Reads files that ship with the program and that an update may have replaced: the copy in the data folder counts first.</summary>
public partial class VQ_BinaryConfig : VQ_SingletonSceneObject<VQ_BinaryConfig>
{
    public void LoadBytes(string prefix, string name, Action<byte[]>? succeed, Action<string>? failure) => StartRoutine(LoadDataBytes(prefix, name, succeed, failure));
    public void LoadText(string prefix, string name, Action<string>? succeed, Action<string>? failure) => StartRoutine(LoadDataText(prefix, name, succeed, failure));

    public IEnumerator LoadDataBytes(string prefix, string name, Action<byte[]>? succeed, Action<string>? failure) => Load(prefix, name, request => succeed?.Invoke(request.Data), failure);
    public IEnumerator LoadDataText(string prefix, string name, Action<string>? succeed, Action<string>? failure) => Load(prefix, name, request => succeed?.Invoke(request.Text), failure);

    private static IEnumerator Load(string prefix, string name, Action<WebRequest> succeed, Action<string>? failure)
    {
        string own = $"{Util.DataPath}{prefix}/{name}";
        using WebRequest request = WebRequest.Get(File.Exists(own) ? "file:///" + own : VQ_Base.GetStreamingAssetsFilePath(name, prefix));
        yield return request.Send();
        if (request.Error.Length == 0) succeed(request);
        else failure?.Invoke(request.Error);
    }
}
