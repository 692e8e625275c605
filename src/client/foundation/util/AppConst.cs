namespace AppFrame;

/// <summary>Constants and addresses of the application.</summary>
public partial class AppConst
{
    public const bool ArchiveMode = false;
    public const bool DebugMode = true;
    public const bool ExampleMode = false;
    public const bool UpdateMode = false;
    public const bool LuaByteMode = true;
    public const bool LuaBundleMode = true;
    public const int TimerInterval = 1;
    public const int GameFrameRate = 30;

    public const string AppName = "HostData";
    public const string AppPrefix = AppName + "_";
    public const string LuaTempDir = "Lua/";
    public const string ExtName = ".stage3d";
    public const string AssetDir = "files";

    private const int UsualPort = 2111;

    [PerHost]
    private static List<string>? webUrls;

    [PerHost]
    private static string? socketAddress;

    /// <summary>Defaults to the stored setting of this name, a comma-separated list of URLs.</summary>
    public static List<string> WebUrlList
    {
        get =>
            webUrls ??= [
                .. StoredSettings
                    .GetString(nameof(WebUrlList), "http://localhost:6688/")
                    .Split(',', StringSplitOptions.TrimEntries),
            ];
        set => webUrls = value;
    }

    /// <summary>Defaults to the stored setting of this name.</summary>
    public static string SocketAddress
    {
        get => socketAddress ?? StoredSettings.GetString(nameof(SocketAddress), "127.0.0.1");
        set => socketAddress = value;
    }

    [PerHost]
    public static int SocketPort { get; set; } = UsualPort;

    [PerHost]
    public static string UserId { get; set; } = "";

    /// <summary>The key of desktop builds' script files: the stored setting of this name, as text.</summary>
    public static uint PCLuaKey => uint.TryParse(StoredSettings.GetString(nameof(PCLuaKey)), out uint key) ? key : 6871;

    /// <summary>The folder of the scripts that fit this processor.</summary>
    public static string X64_X86_Path => IsX64 ? "lua/x64" : "lua/x86";
    public static bool IsX64 => GetPlatformIsX64();
    public static string FrameworkRoot => Application.PackagePath + "/" + AppName;

    /// <summary>True only for a 64-bit process on an ARM processor.</summary>
    public static bool GetPlatformIsX64() =>
        Environment.Is64BitProcess
        && StageHost.Current.Device.ProcessorType.Contains("ARM", StringComparison.InvariantCultureIgnoreCase);

    /// <summary>The stored setting that holds the chosen language's name.</summary>
    public static string GetI18nLocalSaveLanguageKey() => "LocalSaveLanguageKey";
}
