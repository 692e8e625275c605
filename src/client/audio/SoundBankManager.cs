using VQ.Manager;
using VQEngine.Logger;

namespace StageAudio;

/// <summary>
/// Loads banks by name, from the downloaded data if they are there and from the package otherwise, and counts their
/// references. Normal loads are logged as errors so that every build shows them. Main thread only.
/// </summary>
public static partial class SoundBankManager
{
    /// <summary>How long a bank waits in the unload queue, in milliseconds.</summary>
    private const int ReleaseTime = 60_000;

    /// <summary>The banks that wait to be unloaded, oldest first.</summary>
    [PerHost]
    private static readonly List<string> m_NeedUnLoadBanksNames = [];

    [PerHost]
    private static readonly Dictionary<string, int> m_BankTimers = [];

    [PerHost]
    private static readonly List<string> NotUnLoadBanks = [];

    [PerHost]
    private static QuaverBankWhiteListAssetObject? QuaverBankWhiteListData;

    internal static bool HasWhiteList => QuaverBankWhiteListData != null;

    private static AudioRuntime Runtime => AudioRuntime.Current;
    private static List<string> WhiteList =>
        QuaverBankWhiteListData != null ? QuaverBankWhiteListData.WhiteBankList : [];

    /// <summary>Loads the banks that stay loaded from the start. One that fails is logged and skipped.</summary>
    public static void LoadWhiteListBank()
    {
        QuaverBankWhiteListData = VQ_ResourceManager.LoadAssetData<QuaverBankWhiteListAssetObject>(
            "QuaverBankWhiteList"
        );
        foreach (string bankName in WhiteList)
            try
            {
                LoadBank(bankName, false);
            }
            catch (Exception error)
            {
                DebugLog.Error(error.Message);
            }
    }

    /// <summary>Loads the bank, or adds a reference if it is loaded. A missing bank is only logged.</summary>
    /// <exception cref="BankLoadException">The bank's file is damaged or unreadable.</exception>
    public static void LoadBank(string bankName, bool loadSamples)
    {
        bankName = WithExtension(bankName);
        if (Runtime.LoadedBanks.TryGetValue(bankName, out var loaded))
        {
            Runtime.LoadedBanks[bankName] = loaded with { References = loaded.References + 1 };
            if (loadSamples)
                loaded.Bank.LoadSampleData();
            return;
        }
        if (ExistingFile(Util.DataPath, bankName) is { } downloaded)
        {
            DebugLog.Routine($"{RoutineErrors.BankLoads}Bank Path {downloaded}");
            LoadFile(downloaded, bankName, loadSamples);
            return;
        }
        string path = AutoCompleBankExtension(Util.AppContentPath() + AudioRuntime.BankSubFolder, bankName);
        DebugLog.Routine($"{RoutineErrors.BankLoads}Packaged Bank Path {path}");
        if (ExistingFile(Util.AppContentPath(), bankName) is not { } packaged)
        {
            DebugLog.Error($"[QUAVER] bankPath {path};There is no such file.");
            return;
        }
        LoadFile(packaged, bankName, loadSamples);
        DebugLog.Info($"Load Bank Finished;Bank Path {path}");
    }

    /// <summary>False while no bank at all is loaded, so a game needs at least one bank on its white list.</summary>
    public static bool CheckNeedLoadBank(string? bankName) =>
        !string.IsNullOrEmpty(bankName)
        && Runtime.LoadedBanks.Count > 0
        && !Runtime.LoadedBanks.ContainsKey(WithExtension(bankName))
        && !LoadsAtStart(bankName);

    /// <summary>Banks on the white list load at the start, and never on demand.</summary>
    internal static bool LoadsAtStart(string bankName) => WhiteList.Contains(WithExtension(bankName));

    /// <summary>Removes one reference and unloads the bank with the last. The name must include ".bank".</summary>
    public static void UnloadBank(string bankName)
    {
        if (!Runtime.LoadedBanks.TryGetValue(bankName, out var loaded))
            return;
        if (loaded.References > 1)
        {
            Runtime.LoadedBanks[bankName] = loaded with { References = loaded.References - 1 };
            return;
        }
        Runtime.LoadedBanks.Remove(bankName);
        Runtime.Unload(loaded.Bank);
        DebugLog.Routine(RoutineErrors.BankUnloads + bankName);
    }

    public static void SetDonotUnLoadBanks(IEnumerable<string> bankNames) => NotUnLoadBanks.AddRange(bankNames);

    public static void SetDonotUnLoadBank(string bankName)
    {
        if (!NotUnLoadBanks.Contains(bankName))
            NotUnLoadBanks.Add(bankName);
    }

    public static bool CheckNeedUnLoadBank(string bankName) =>
        !WhiteList.Contains(bankName) && !NotUnLoadBanks.Contains(bankName);

    /// <summary>
    /// Removes one reference after a minute. Calling this again for a waiting bank restarts its minute.
    /// </summary>
    public static void JoinUnLoadBankList(string bankName)
    {
        if (!CheckNeedUnLoadBank(bankName))
            return;
        LeaveUnloadQueue(bankName);
        m_BankTimers[bankName] = VQ_Scheduler.Interval(new UnloadTimer().Fire, ReleaseTime, 1, true);
        m_NeedUnLoadBanksNames.Add(bankName);
    }

    /// <summary>Removes one reference from the bank that has waited longest.</summary>
    public static void UnloadBank()
    {
        if (m_NeedUnLoadBanksNames is [var oldest, ..] && LeaveUnloadQueue(oldest))
            UnloadBank(oldest);
    }

    public static string AutoCompleBankExtension(string bankFolder, string bankName) =>
        $"{bankFolder}/{WithExtension(bankName)}";

    private static string WithExtension(string bankName) =>
        bankName.EndsWith(Bank.Extension, StringComparison.Ordinal) ? bankName : bankName + Bank.Extension;

    /// <summary>
    /// Bank names come from downloaded data, so a name that leads out of the bank folder counts as missing.
    /// </summary>
    private static string? ExistingFile(string root, string bankName) =>
        FileAddress.Within(root + AudioRuntime.BankSubFolder, bankName) is { } path && File.Exists(path) ? path : null;

    private static void LoadFile(string path, string bankName, bool loadSamples)
    {
        Runtime.LoadingBankCount++;
        BankLoadResult result = Runtime.LoadBankFile(path, out Bank? bank);
        Runtime.RegisterLoadedBank(bankName, path, bank, result, loadSamples);
    }

    private static bool LeaveUnloadQueue(string bankName)
    {
        if (!m_BankTimers.Remove(bankName, out int taskId))
            return false;
        VQ_Scheduler.RemoveTask(taskId);
        return m_NeedUnLoadBanksNames.Remove(bankName);
    }

    /// <summary>
    /// Gives each timer a delegate of its own, because the scheduler keeps only one task for equal ones.
    /// </summary>
    private sealed class UnloadTimer
    {
        public void Fire() => UnloadBank();
    }
}
