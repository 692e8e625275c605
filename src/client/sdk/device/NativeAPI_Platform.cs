namespace VQ.SDK;

/// <summary>The operations of the device queries, with their log lines and neutral answers.</summary>
public class NativeAPI_Platform : ServiceBridge
{
    private protected override string JavaPrefix => "NativeAPI_";

    public string GetMemoryInfo() => Ask("GetMemoryInfo", """{"am":0,"tm":0,"th":0}""");

    public virtual string? GetMac(bool useFormat = false)
    {
        Log($"GetMac => {useFormat}");
        return "PC";
    }

    public string GetSystemVersion() => Fetch("GetSystemVersion", "");

    public virtual void RestartGame(int delayTime) => Log($"RestartGame => {delayTime}");
}
