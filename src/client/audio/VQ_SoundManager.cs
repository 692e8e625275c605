using StageAudio;

namespace VQ.Manager;

/// <summary>
/// Plays sounds and music by name, loading each sound's bank on first use. This file has the life cycle, name
/// resolution and the release of finished instances.
/// </summary>
public partial class VQ_SoundManager : VQ_SingletonSceneObject<VQ_SoundManager>
{
    /// <summary>The period of <see cref="ReleaseSoundEvent"/>, in milliseconds.</summary>
    private const int ReleaseTime = 60_000;

    /// <summary>2D instances by event path, and footsteps by event path followed by the sprite id.</summary>
    private readonly Dictionary<string, EventInstance> SoundMap = [];

    /// <summary>Attached instances by their node's instance id, and then by event path.</summary>
    private readonly Dictionary<int, Dictionary<string, EventInstance>> transformSoundMap = [];
    private string _eventPrefix = "";
    private int TaskId;
    private SoundDataAssetObject? m_SoundData;

    /// <summary>Marks a full event path, as opposed to a sound name. Only the first non-empty value is kept.</summary>
    [NotAuthored]
    public string? EventPrefix
    {
        get => _eventPrefix;
        set
        {
            if (_eventPrefix.Length == 0)
                _eventPrefix = value ?? "";
        }
    }

    private static AudioRuntime Runtime => AudioRuntime.Current;

    protected override void WhenCreated()
    {
        ReadSettings();
        RegistReleaseTimeTask();
    }

    /// <summary>Adds the listener, and loads the sound table and the white-listed banks. Safe to call again.</summary>
    public void OnInit()
    {
        AddListenerComponent();
        if (m_SoundData != null)
            return;
        if (!SoundBankManager.HasWhiteList)
            SoundBankManager.LoadWhiteListBank();
        m_SoundData = VQ_ResourceManager.LoadAssetData<SoundDataAssetObject>("SoundData");
        if (m_SoundData == null)
            DebugLog.Error("[QUAVER] m_SoundData Load Error");
        var sceneBanks = VQ_ResourceManager.LoadAssetData<QuaverSceneBankListAssetObject>("QuaverSceneBankList");
        if (sceneBanks == null)
            DebugLog.Error("[QUAVER] SceneBankList Load Error");
        else
            SoundBankManager.SetDonotUnLoadBanks(sceneBanks.SceneBankList);
    }

    public void AddListenerComponent()
    {
        if (GetComponent<AudioListener>() == null)
            Owner.AddComponent<AudioListener>();
    }

    public override void Destory()
    {
        base.Destory();
        RemoveReleaseTimeTask();
    }

    protected override void WhenQuitting()
    {
        if (HasInstance)
            Destory();
    }

    protected override void WhenDestroyed()
    {
        StopBGM(true);
        StopAllSound(true);
        BGMPath = "";
        TaskId = -1;
        m_SoundData = null;
    }

    /// <summary>
    /// Resolves a sound name or a full event path to an event path, loading its bank. Returns "" if unknown.
    /// </summary>
    public string CheckSoundName(string? name) =>
        string.IsNullOrEmpty(name) ? "" : GetEventPathBySoundPath(WithoutPrefix(name));

    /// <summary>Like <see cref="CheckSoundName"/>, but for sound names only.</summary>
    public string GetEventPathBySoundPath(string? name)
    {
        string bank = GetBankNameBySoundName(name);
        if (bank.Length == 0)
        {
            if (!string.IsNullOrEmpty(name))
                DebugLog.Hint($"No bank has the sound \"{name}\".");
            return "";
        }
        LoadBankIfNeeded(bank);
        return GetEventPathBySoundName(name);
    }

    /// <summary>Looks the name up without loading its bank. Returns "" if it is unknown.</summary>
    public string GetEventPathBySoundName(string? name) => Lookup(name).EventName ?? "";

    public string GetBankNameBySoundName(string? name) => Lookup(name).BankName ?? "";

    public void CheckLoadBank(string? name) => CheckSoundName(name);

    private SoundDataAssetObject.SoundData Lookup(string? name) =>
        m_SoundData == null || string.IsNullOrEmpty(name) ? default : m_SoundData.AllSound.GetValueOrDefault(name);

    private string WithoutPrefix(string name) =>
        _eventPrefix.Length > 0 && name.StartsWith(_eventPrefix, StringComparison.Ordinal) ? LastSegment(name) : name;

    private static string LastSegment(string path) => path[(path.LastIndexOf('/') + 1)..];

    /// <summary>A damaged bank is only logged: controls play their sound before they handle the click.</summary>
    private static void LoadBankIfNeeded(string bank)
    {
        try
        {
            if (SoundBankManager.CheckNeedLoadBank(bank))
                SoundBankManager.LoadBank(bank, true);
        }
        catch (BankLoadException error)
        {
            DebugLog.Error(error.Message);
        }
    }

    public void RegistReleaseTimeTask() => TaskId = VQ_Scheduler.Interval(ReleaseSoundEvent, ReleaseTime, -1, true);

    public void RemoveReleaseTimeTask() => VQ_Scheduler.RemoveTask(TaskId);

    /// <summary>
    /// Releases and forgets every instance whose timeline position is 0, which means it is not playing.
    /// </summary>
    public void ReleaseSoundEvent()
    {
        Sweep(SoundMap);
        foreach (var (id, sounds) in transformSoundMap)
        {
            Sweep(sounds);
            if (sounds.Count == 0)
                transformSoundMap.Remove(id);
        }
        SoundMap.TrimExcess();
        transformSoundMap.TrimExcess();
    }

    /// <summary>
    /// Released instances are dropped too; otherwise every object that ever played a sound would keep an entry.
    /// </summary>
    private static void Sweep(Dictionary<string, EventInstance> sounds)
    {
        foreach (var (key, instance) in sounds)
            if (instance.TimelinePosition == 0)
            {
                instance.Stop(StopMode.Immediate);
                instance.Release();
                sounds.Remove(key);
            }
    }

    /// <summary>A handler for scene loads. Nothing subscribes it.</summary>
    public void SceneLoaded(Stage.Scenes.Scene scene, Stage.Scenes.SceneLoadMode mode)
    {
        if (mode == Stage.Scenes.SceneLoadMode.Single)
            ReleaseSoundEvent();
    }

    public string GetBankSize(string? bank) =>
        m_SoundData == null ? "" : m_SoundData.BanksSize.GetValueOrDefault(bank ?? "", "");

    /// <summary>Returns a report of the memory in use, followed by one line for each loaded bank.</summary>
    public string GetBankMemory() =>
        $"Bank Count: {Runtime.Banks.Count} ; CurMempry : {Runtime.CurrentMemory >> 20}M ; "
        + $"MaxMemory :{Runtime.PeakMemory >> 20}M\n\n"
        + string.Concat(
            Runtime
                .Banks.Select(bank => LastSegment(bank.Path))
                .Select(bank => $"Bank Name: {bank} , Bank Size: {GetBankSize(bank)}\n")
        );
}
