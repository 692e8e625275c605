using System.Text.Json;
using Stage;

namespace Phone;

/// <summary>The device information that the phone's native code provides.</summary>
internal sealed class DeviceSdk : JavaClass
{
    public const string MacAddress = "AA:BB:CC:DD:EE:FF";

    public DeviceSdk()
        : base("com.zembrano.qmrt.NativeAPI")
    {
        SetsListener("NativeAPI_OnGame(SB)");
        Gives("NativeAPI_GetMemoryInfo()S", _ => Memory(SystemInfo.SystemMemorySize));
        Gives("NativeAPI_GetMac()S", _ => MacAddress);
        Gives("NativeAPI_GetSystemVersion()S", _ => "13.0");
        RecordsOnly("RestartGame(I)");
    }

    /// <summary>Megabytes: available, in total, and the threshold below which memory counts as low.</summary>
    private static string Memory(int total) =>
        JsonSerializer.Serialize(
            new
            {
                am = total / 2,
                tm = total,
                th = total / 16,
            }
        );
}
