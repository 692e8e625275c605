namespace Stage;

/// <summary>The running program: its life cycle, its folders and its global events.</summary>
public static partial class Application
{
    public delegate void LowMemoryCallback();
    public delegate void LogCallback(string text, string stackTrace, LogKind kind);

    /// <param name="error">Empty when there is an identifier.</param>
    public delegate void AdvertisingIdCallback(string id, bool trackingAllowed, string error);

    [PerHost]
    private static LogCallback? logListeners;

    [PerHost]
    private static bool isAsking;

    private static StageHost Host => StageHost.Current;

    /// <summary>Frames a second; 0 or less: as fast as possible.</summary>
    public static int TargetFrameRate
    {
        get => Host.TargetFrameRate;
        set => Host.TargetFrameRate = value;
    }

    /// <summary>When false, no frames run while the window lacks the focus.</summary>
    public static bool RunInBackground
    {
        get => Host.RunInBackground;
        set => Host.RunInBackground = value;
    }
    public static bool IsPlaying => StageHost.IsRunning;
    public static bool IsFocused => Host.IsFocused;
    public static bool IsHeadless => Host.Options.Headless;

    /// <summary>Writable folder that this program uses alone.</summary>
    public static string PersistentDataPath => Host.Options.Data;

    /// <summary>A writable folder for cached files that can be recreated.</summary>
    public static string TemporaryCachePath =>
        Directory.CreateDirectory(Path.Combine(Host.Options.Data, "cache")).FullName;

    /// <summary>The path of the installed package, which addresses of packaged files contain.</summary>
    public static string PackagePath => Host.Options.Content;

    /// <summary>Packaged files, read only.</summary>
    public static string PackagedFilesPath => Path.Combine(Host.Options.Content, "files");

    public static string ProductName => Host.Options.Title;
    public static string CompanyName => Host.Device.CompanyName;
    public static string Version => Host.Device.ProgramVersion;
    public static string StageVersion => typeof(Application).Assembly.GetName().Version!.ToString(3);
    public static string Identifier => Host.Device.ProgramIdentifier;
    public static PlatformKind Platform => Host.Device.Platform;
    public static bool IsMobilePlatform => Host.Device.Kind == DeviceKind.Handheld;
    public static NetworkReach NetworkReach => Host.Device.NetworkReach;
    public static string SystemLanguage => Host.Device.SystemLanguage;

    /// <summary>How much of each frame goes into finishing loads that run in the background.</summary>
    public static LoadingPriority BackgroundLoadingPriority
    {
        get => (LoadingPriority)Host.Loads.Budget;
        set => Host.Loads.Budget = (double)value;
    }

    [PerHost]
    public static event LowMemoryCallback? LowMemory;

    [PerHost]
    public static event Action<bool>? FocusChanged;

    /// <summary>Raised before quitting. If any handler returns false, the program keeps running.</summary>
    [PerHost]
    public static event Func<bool>? WantsToQuit;

    [PerHost]
    public static event Action? Quitting;

    /// <summary>
    /// Raised on the main thread for every log line. Lines from other threads arrive in the next frame.
    /// </summary>
    public static event LogCallback? LogReceived
    {
        add
        {
            logListeners += value;
            DebugLog.Received -= ForwardLog;
            DebugLog.Received += ForwardLog;
        }
        remove => logListeners -= value;
    }

    /// <summary>Ends the program after this frame, unless a <see cref="WantsToQuit"/> handler cancels that.</summary>
    public static void Quit(int exitCode = 0)
    {
        if (isAsking || Host.WantsToEnd)
            return;
        bool allowed = true;
        isAsking = true;
        Listeners.Raise(WantsToQuit, ask => allowed &= ask());
        isAsking = false;
        if (allowed)
            (Host.ExitCode, Host.WantsToEnd) = (exitCode, true);
    }

    public static void OpenUrl(string address) => Host.Device.OpenUrl(address);

    public static bool HasPermission(DevicePermission permission) => Permissions.IsGranted(permission.ToName());

    /// <summary>Asks the user for a permission. They have answered when the operation is done.</summary>
    public static AsyncOperation RequestPermission(DevicePermission permission)
    {
        AsyncOperation answer = new();
        Host.Queue.Post(() =>
        {
            Permissions.Request(permission.ToName());
            answer.Complete();
        });
        return answer;
    }

    /// <summary>What the lines of a kind carry as their trace. Exceptions keep their own.</summary>
    public static LogTrace GetLogTrace(LogKind kind) => DebugLog.Traces[(int)kind];

    /// <summary>Lines without a trace cost far less.</summary>
    public static void SetLogTrace(LogKind kind, LogTrace trace) => DebugLog.Traces[(int)kind] = trace;

    /// <summary>Requests the advertising ID. The callback runs in the next frame.</summary>
    public static void RequestAdvertisingId(AdvertisingIdCallback answer)
    {
        string id = Host.Device.AdvertisingId;
        Host.Queue.Post(() =>
            answer(id, id.Length > 0, id.Length > 0 ? "" : "This device has no advertising identifier.")
        );
    }

    internal static void RaiseLowMemory() => Listeners.Raise(LowMemory, listener => listener());

    internal static void RaiseFocusChanged(bool focused) =>
        Listeners.Raise(FocusChanged, listener => listener(focused));

    internal static void RaiseQuitting() => Listeners.Raise(Quitting);

    private static void ForwardLog(string text, string trace, LogKind kind)
    {
        if (Thread.CurrentThread == Host.MainThread)
            Listeners.Raise(logListeners, listener => listener(text, trace, kind));
        else
            Host.Queue.Post(() => ForwardLog(text, trace, kind));
    }

    [PerHost]
    private static void StopForwardingLogs() => DebugLog.Received -= ForwardLog;
}

public enum PlatformKind
{
    Unknown = 0,
    MacOS = 1,
    Windows = 2,
    IOS = 8,
    Android = 11,
    Linux = 13,
}

/// <summary>The values are milliseconds of each frame.</summary>
public enum LoadingPriority
{
    Low = 2,
    BelowNormal = 4,
    Normal = 10,
    High = 50,
}

public enum NetworkReach
{
    NotReachable = 0,
    CarrierData = 1,
    LocalNetwork = 2,
}
