namespace VQEngine.Logger;

/// <summary>
/// Beginnings of the lines that are logged as errors only so that every build shows them. They report no fault.
/// </summary>
public static class RoutineErrors
{
    internal const string BankLoads = "Load Bank;";
    internal const string BankUnloads = "UnloadBank:";
    internal const string FilesVerified = "VerifyFinishEvent";
    internal const string VerifyResult = "m_VerifySuccess";
    internal const string FilesDownloaded = "VQ_HttpDownloadManager.OnDownloadFinishEvent";
    internal const string BundlePath = "GetBundlePath====> ";
    internal const string BundleAdded = "AddBundle File ";
    internal const string BundleAddedAsync = "AddBundleAsync File ";
    internal const string LanguageSwitched = "准备执行语言切换,使用时间";

    private static readonly string[] All =
    [
        BankLoads,
        BankUnloads,
        FilesVerified,
        VerifyResult,
        FilesDownloaded,
        BundlePath,
        BundleAdded,
        BundleAddedAsync,
        LanguageSwitched,
    ];

    /// <summary>Whether a logged error is one of these.</summary>
    public static bool Include(string error) => All.Any(start => error.StartsWith(start, StringComparison.Ordinal));
}
