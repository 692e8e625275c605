namespace VQ.SDK;

/// <summary>The device queries. This base class logs each and returns default values.</summary>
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
