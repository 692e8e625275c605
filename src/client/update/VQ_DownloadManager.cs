namespace VQ.Manager;

public delegate void VQ_DownloadEventHandler();
public delegate void VQ_DownloadFinishHandler(int updateTimes, VQ_DownloadSkipReason reason);
public delegate void VQ_PrepareEventHandler();
public delegate void VQ_PrepareProcessHandler(int count, int countMax);

public enum VQ_DownloadSkipReason { None, UpdateIsDisable, VersionIsZero }

/// <summary>Brings the game's data up to date, in rounds.</summary>
public partial class VQ_DownloadManager : VQ_SingletonSceneObject<VQ_DownloadManager>
{
    public event VQ_DownloadEventHandler? OnServerConfigSuccess;
    public event VQ_DownloadFinishHandler? OnUpdateFinish;

    public VQ_PrepareEventHandler? OnPrepareResourceStart { get; set; }
    public VQ_PrepareProcessHandler? OnPrepareResourceProcess { get; set; }
    public VQ_PrepareEventHandler? OnPrepareResourceFinish { get; set; }

    /// <summary>The installed script archives.</summary>
    public List<string> luaNameList => File.ReadLines(Application.PackagedFilesPath + "/files.txt")
        .Select(line => line.Split('|')).Where(fields => fields is [_, _, _, _, "stage3d", ..]).Select(fields => fields[0]).ToList();

    public void Init() { }

    /// <summary>Opens the update window, which begins round 1.</summary>
    public void OpenUI() => VQ_LoomManager.GetInstance().QueueOnMainThread(() =>
    {
        OnServerConfigSuccess?.Invoke();
        OnUpdateFinish?.Invoke(1, VQ_DownloadSkipReason.UpdateIsDisable);
    });

    /// <summary>False when it was not open.</summary>
    public bool CloseUI() => false;
}
