namespace Stage;

/// <summary>What the device says of itself: the phone that the game was made for. Any fact can be set, so a run can play another device.</summary>
public sealed class DeviceFacts
{
    public PlatformKind Platform { get; set; } = PlatformKind.Android;
    public string ProgramVersion { get; set; } = "1.0.0";
    public string ProgramIdentifier { get; set; } = "client.phone";
    public string Model { get; set; } = "Phone One";
    public string Name { get; set; } = "Phone";
    public string UniqueIdentifier { get; set; } = "00000000000000000000000000000001";
    public string OperatingSystem { get; set; } = "Android OS 13 / API-33";
    public string ProcessorType { get; set; } = "ARM64 FP ASIMD AES";
    public int ProcessorCount { get; set; } = Environment.ProcessorCount;
    public int MemoryMegabytes { get; set; } = 8192;
    public int GraphicsMemoryMegabytes { get; set; } = 2048;
    public string GraphicsName { get; set; } = "Software";
    public string SystemLanguage { get; set; } = "English";
    public NetworkReach NetworkReach { get; set; } = NetworkReach.LocalNetwork;
    /// <summary>0 to 1, or -1 when unknown.</summary>
    public float BatteryLevel { get; set; } = 1f;
    public bool PhotosReadable { get; set; } = true;

    public void OpenUrl(string address) => DebugLog.Info($"Open {address}");

    /// <summary>Sets a fact by its name, as a command line gives it; false when there is none of that name.</summary>
    public bool TrySet(string name, string value) => throw new NotImplementedException();
}
