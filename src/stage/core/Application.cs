using System.Diagnostics.CodeAnalysis;

namespace Stage;

/// <summary>The running program: its life, its folders, and what it tells everybody.</summary>
public static class Application
{
    private static StageHost Host => StageHost.Current;

    /// <summary>Seconds between frames follow this; 0 or less: as fast as possible.</summary>
    public static int TargetFrameRate { get => Host.TargetFrameRate; set => Host.TargetFrameRate = value; }
    public static bool RunInBackground { get => Host.RunInBackground; set => Host.RunInBackground = value; }
    public static bool IsPlaying => StageHost.IsRunning;
    public static bool IsFocused => Host.IsFocused;

    /// <summary>Writable folder that this program uses alone.</summary>
    public static string PersistentDataPath => Host.Options.Data;
    /// <summary>What the program was installed from; packaged addresses name it.</summary>
    public static string PackagePath => Host.Options.Content;
    /// <summary>Packaged files, read only.</summary>
    public static string PackagedFilesPath => Path.Combine(Host.Options.Content, "files");
    public static string Version => Host.Device.ProgramVersion;
    public static string Identifier => Host.Device.ProgramIdentifier;
    public static PlatformKind Platform => Host.Device.Platform;
    public static NetworkReach NetworkReach => Host.Device.NetworkReach;
    public static string SystemLanguage => Host.Device.SystemLanguage;

    public static event Action? LowMemory;
    public static event Action<bool>? FocusChanged;
    /// <summary>Asked before quitting; one "false" keeps the program running.</summary>
    [SuppressMessage("Design", "CA1003")] public static event Func<bool>? WantsToQuit;
    public static event Action? Quitting;

    /// <summary>Ends the program after this frame.</summary>
    public static void Quit(int exitCode = 0)
    {
        foreach (var ask in WantsToQuit?.GetInvocationList() ?? [])
            if (!((Func<bool>)ask)()) return;
        Host.ExitCode = exitCode;
        Host.WantsToEnd = true;
    }

    public static void OpenUrl(string address) => Host.Device.OpenUrl(address);

    internal static void TellLowMemory() => Each(LowMemory, a => ((Action)a)());
    internal static void TellFocus(bool focused) => Each(FocusChanged, a => ((Action<bool>)a)(focused));
    internal static void TellQuitting() => Each(Quitting, a => ((Action)a)());
    internal static void Forget() { LowMemory = null; FocusChanged = null; WantsToQuit = null; Quitting = null; }

    private static void Each(Delegate? listeners, Action<Delegate> call)
    {
        foreach (var listener in listeners?.GetInvocationList() ?? []) DebugLog.Guard(() => call(listener));
    }
}

public enum PlatformKind { Unknown = 0, Android = 11, Linux = 13 }
public enum NetworkReach { NotReachable = 0, CarrierData = 1, LocalNetwork = 2 }
