using System.Collections;
using AppFrame;

/// <summary>Downloads the files of an update list through a <see cref="ThreadManager"/> of its own.</summary>
public class TestWebClient : ScriptComponent
{
    private const float SecondsBetweenFiles = 2f;

    /// <summary>Only the first field of each line is used.</summary>
    public TextAsset? UpdateList;

    private readonly List<string> _Files = [];
    private ThreadManager? threads;

    /// <summary>The server of <see cref="Reset111"/>.</summary>
    public string FirstServer { get; set; } = "http://127.0.0.1:6688";

    /// <summary>The server of <see cref="test"/>.</summary>
    public string SecondServer { get; set; } = "http://127.0.0.1:6688";

    /// <summary>Where the files are stored, below the data folder.</summary>
    public string SaveFolder { get; set; } = "Download_web";

    /// <summary>Requests all files at once.</summary>
    public void Reset111()
    {
        foreach (string name in _Files)
            BeginDownload(UrlOf(FirstServer, name), name);
    }

    /// <summary>A routine that requests one file every two seconds.</summary>
    public IEnumerator test()
    {
        foreach (string name in _Files)
        {
            BeginDownload(UrlOf(SecondServer, name), name);
            yield return new WaitForSeconds(SecondsBetweenFiles);
        }
    }

    public void BeginDownload(string url, string file) =>
        threads!.AddEvent(new(ThreadManager.Download, url, file, Util.DataPath + SaveFolder), OnThreadCompleted);

    public void OnThreadCompleted(ThreadNotice notice)
    {
        if (notice.Name == ThreadManager.Download)
            DebugLog.Error(notice.Name + "    | ");
    }

    protected override void WhenStarted()
    {
        foreach (string line in UpdateList == null ? [] : UpdateList.Text.Split('\n'))
        {
            _Files.Add(line.Split('|')[0]);
            DebugLog.Info(_Files[^1]);
        }
        threads = Owner.AddComponent<ThreadManager>();
    }

    private static string UrlOf(string server, string name) => $"{server}/iOS/{name}?v=20180101";
}
