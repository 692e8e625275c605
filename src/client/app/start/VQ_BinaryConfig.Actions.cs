using System.Collections;
using System.Collections.Concurrent;
using VQ.IO;
using VQ.Manager;

// The table of all combat actions, and the two ways to load it.
public partial class VQ_BinaryConfig
{
    private const string ActionFolder = "ActionData";
    private const string ActionArchive = "ActionData.zip";
    private const string ActionManifest = "ActionDataMainfest.txt";

    /// <summary>Actions by file name, without folder and extension. A worker fills it while the game runs.</summary>
    private readonly ConcurrentDictionary<string, ActionSkillInfoWraperV1> dictActionData = new();
    private string textContent = "";

    /// <summary>True once every action is loaded. After an error, which is logged, it stays false.</summary>
    [NotAuthored]
    public bool IsLoadActionConfigFinish { get; set; }

    /// <summary>Returns null if no action of exactly this name has been loaded so far.</summary>
    public ActionSkillInfoWraperV1? GetActionData(string? actionName) =>
        actionName is null ? null : dictActionData.GetValueOrDefault(actionName);

    /// <summary>Throws if there is no such action or command.</summary>
    public ActionCommandInfoWraperV1 GetActionCommandInfoWraperV1(string fileName, int segmentIndexs) =>
        dictActionData[fileName].m_CommandList[segmentIndexs];

    /// <summary>
    /// Starts loading the archive of actions, which is unpacked and decoded on a worker thread. If the downloaded archive
    /// is damaged, the packaged one adds the actions that are missing.
    /// </summary>
    public void LoadActionData()
    {
        MainThreadQueue mainThread = StageHost.Current.Queue;
        DebugLog.Info("准备加载技能文件");
        LoadBytes(ActionFolder, ActionArchive, bytes => Unpack(bytes, UsePackaged), UsePackaged);

        void UsePackaged(string reason)
        {
            ReportArchive(reason);
            if (ReportDamaged(ActionFolder, ActionArchive))
                VQ_LoomManager
                    .GetInstance()
                    .QueueOnMainThread(() =>
                        LoadPackagedBytes(
                            ActionFolder,
                            ActionArchive,
                            bytes => Unpack(bytes, ReportArchive),
                            ReportArchive
                        )
                    );
        }

        void Unpack(byte[] archive, Action<string> failure) =>
            VQ_Zip.AsyncUnZip(archive, LoadActionData, FinishLater, failure);

        // Never in the middle of a frame, where the machine's speed would decide which scripts see it.
        void FinishLater() => mainThread.Post(() => IsLoadActionConfigFinish = true);

        static void ReportArchive(string reason) => ReportUnreadable(ActionArchive, reason);
    }

    /// <summary>Adds one action. Of several files with the same name the first wins.</summary>
    public void LoadActionData(string key, MemoryStream ms)
    {
        ActionSkillInfoWraperV1 action = new();
        action.FromMemoryStream(ms);
        dictActionData.TryAdd(Path.GetFileNameWithoutExtension(key.Replace('\\', '/')), action);
    }

    /// <summary>Loads the actions from the single files that a manifest lists, instead of from the archive.</summary>
    public IEnumerator LoadConfig()
    {
        yield return StartRoutine(LoadActionConfig());
    }

    private IEnumerator LoadActionConfig()
    {
        float realStart = VQ_Scheduler.GetTimer();
        bool failed = false;
        yield return LoadDataText(ActionFolder, ActionManifest, text => textContent = text, Fail(ActionManifest));
        float start = Time.Now;
        foreach (string line in textContent.Split("\r\n", StringSplitOptions.RemoveEmptyEntries))
        {
            string name = line.Replace("\r", "");
            if (!failed)
                yield return LoadActionDataBinary(name, Fail(name));
        }
        if (failed)
            yield break;
        IsLoadActionConfigFinish = true;
        DebugLog.InfoFormat("技能文件加载完成 = {0}", Time.Now - start);
        DebugLog.Error(VQ_Scheduler.GetTimer() - realStart);

        Action<string> Fail(string name) =>
            reason =>
            {
                failed = true;
                ReportUnreadable(name, reason);
            };
    }

    private IEnumerator LoadActionDataBinary(string name, Action<string> failure)
    {
        if (FileAddress.Within(Util.DataPath + ActionFolder, name) is null)
            failure("The name leads out of the folder.");
        else
            yield return LoadDataBytes(ActionFolder, name, Decode, failure);

        void Decode(byte[] bytes)
        {
            try
            {
                using MemoryStream content = new(bytes);
                LoadActionData(name, content);
            }
            catch (Exception error)
            {
                failure(error.Message);
            }
        }
    }

    private static void ReportUnreadable(string name, string reason) =>
        DebugLog.Error($"{ActionFolder}/{name} cannot be loaded. {reason}");
}
