namespace AppFrame;

/// <summary>Constants and addresses of the application.</summary>
public class AppConst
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

    static AppConst() { Default(); StageHost.HostEnded += Default; }

    private static void Default()
    {
        WebUrlList = ["http://localhost:6688/"];
        UserId = "";
        SocketPort = 2111;
        SocketAddress = "127.0.0.1";
    }

    public static List<string> WebUrlList { get; set; } = null!;
    public static string UserId { get; set; } = null!;
    public static int SocketPort { get; set; }
    public static string SocketAddress { get; set; } = null!;

    /// <summary>The key of desktop builds' script files: a stored setting, so that none is built in.</summary>
    public static uint PCLuaKey => (uint)StoredSettings.GetInt("PCLuaKey", 6871);

    /// <summary>The folder of the scripts that fit this processor.</summary>
    public static string X64_X86_Path => IsX64 ? "lua/x64" : "lua/x86";
    public static bool IsX64 => GetPlatformIsX64();
    public static string FrameworkRoot => StageHost.Current.Options.Content + "/" + AppName;

    /// <summary>A 64-bit process on an ARM processor; every other counts as the other kind.</summary>
    public static bool GetPlatformIsX64() =>
        Environment.Is64BitProcess && StageHost.Current.Device.ProcessorType.Contains("ARM", StringComparison.InvariantCultureIgnoreCase);

    /// <summary>The stored setting that holds the chosen language's name.</summary>
    public static string GetI18nLocalSaveLanguageKey() => "LocalSaveLanguageKey";
}
