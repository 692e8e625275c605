using System.Diagnostics;
using System.Globalization;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using Stage.Web;

namespace Stage;

public enum BatteryStatus
{
    Unknown,
    Charging,
    Discharging,
    NotCharging,
    Full,
}

public enum DeviceKind
{
    Unknown,
    Handheld,
    Console,
    Desktop,
}

/// <summary>
/// The properties that the device reports, by default those of the phone that the game was made for. Each can be set to
/// simulate another device.
/// </summary>
public sealed class DeviceFacts
{
    public PlatformKind Platform { get; set; } = PlatformKind.Android;
    public string ProgramVersion { get; set; } = "1.0.0";
    public string ProgramIdentifier { get; set; } = "client.phone";
    public string CompanyName { get; set; } = "";
    public string Model { get; set; } = "Phone One";
    public string Name { get; set; } = "Phone";
    public DeviceKind Kind { get; set; } = DeviceKind.Handheld;

    /// <summary>
    /// Stable on this machine, and salted so that it cannot identify the machine to others: it appears in uploaded
    /// logs.
    /// </summary>
    public string UniqueIdentifier { get; set; } = SaltedMachineId();

    /// <summary>Empty if the device has no advertising ID.</summary>
    public string AdvertisingId { get; set; } = "";
    public string OperatingSystem { get; set; } = "Android OS 13 / API-33";
    public string ProcessorType { get; set; } = "ARM64 FP ASIMD AES";
    public int ProcessorCount { get; set; } = Environment.ProcessorCount;
    public int ProcessorMegahertz { get; set; } = 2800;
    public int MemoryMegabytes { get; set; } = 8192;
    public int GraphicsMemoryMegabytes { get; set; } = 2048;
    public string GraphicsName { get; set; } = "Software";
    public string GraphicsVendor { get; set; } = "Software";

    /// <summary>The version of the graphics interface and of its driver.</summary>
    public string GraphicsVersion { get; set; } = "";
    public bool SupportsCompressedTextures { get; set; } = true;
    public int MaxTextureSize { get; set; } = 8192;
    public string SystemLanguage { get; set; } = "English";
    public NetworkReach NetworkReach { get; set; } = NetworkReach.LocalNetwork;

    /// <summary>The charge from 0 to 1, or -1 if unknown.</summary>
    public float BatteryLevel { get; set; } = 1f;
    public BatteryStatus BatteryStatus { get; set; } = BatteryStatus.Full;

    /// <summary>The free space for the program's data. It is read from the disk unless it was set.</summary>
    public int FreeMegabytes
    {
        get => field >= 0 ? field : (int)(new DriveInfo(Application.PersistentDataPath).AvailableFreeSpace >> 20);
        set;
    } = -1;
    public bool PhotosReadable { get; set; } = true;
    public bool CameraAllowed { get; set; }
    public bool MicrophoneAllowed { get; set; }

    /// <summary>
    /// If false, the client uses built-in answers in place of the publisher's account and payment SDK.
    /// </summary>
    public bool HasPublisherSdk { get; set; } = true;
    public float Dpi { get; set; } = 400f;

    /// <summary>Whether the components' gizmo hooks run and debug lines are drawn.</summary>
    public bool ShowsGizmos { get; set; }

    /// <summary>Pixels that the display's cut-outs take from the left and right edges.</summary>
    public int CutoutLeft { get; set; }
    public int CutoutRight { get; set; }

    private static string SaltedMachineId()
    {
        const string file = "/etc/machine-id";
        string machine = File.Exists(file) ? File.ReadAllText(file).Trim() : Environment.MachineName;
        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes("client.phone/" + machine)))[..32];
    }

    /// <summary>Opens a web page in the user's browser. A headless host only logs the address.</summary>
    public void OpenUrl(string address)
    {
        DebugLog.Info($"Open {LoggedAddress.Of(address)}");
        if (StageHost.Current.Options.Headless)
            return;
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("http" or "https"))
            return;
        try
        {
            Process.Start(new ProcessStartInfo("xdg-open") { ArgumentList = { uri.AbsoluteUri } })?.Dispose();
        }
        catch (System.ComponentModel.Win32Exception error)
        {
            DebugLog.Warn($"No browser opens: {error.Message}");
        }
    }

    /// <summary>
    /// Sets a property by its case-insensitive name, for the command line. Returns false if there is no such property
    /// or the value cannot be parsed.
    /// </summary>
    public bool TrySet(string name, string value)
    {
        if (Find(name) is not { } fact)
            return false;
        object? parsed = fact.PropertyType switch
        {
            var t when t == typeof(string) => value,
            var t when t.IsEnum => Enum.TryParse(t, value, true, out var e) ? e : null,
            var t when t == typeof(bool) => bool.TryParse(value, out bool b) ? b : null,
            var t when t == typeof(int) => int.TryParse(
                value,
                NumberStyles.Integer,
                CultureInfo.InvariantCulture,
                out int i
            )
                ? i
                : null,
            _ => float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out float f) ? f : null,
        };
        if (parsed is null)
            return false;
        fact.SetValue(this, parsed);
        return true;
    }

    public static bool Has(string name) => Find(name) is not null;

    private static PropertyInfo? Find(string name) =>
        typeof(DeviceFacts).GetProperty(name, BindingFlags.Instance | BindingFlags.Public | BindingFlags.IgnoreCase);
}
