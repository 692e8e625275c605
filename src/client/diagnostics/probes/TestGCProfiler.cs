/// <summary>Writes a report of the loaded objects' memory to the log.</summary>
public class TestGCProfiler
{
    private readonly GCProfiler_AB gcProfiler_Ab = new();

    public void DoMemroyProfiler()
    {
        DebugLog.Error($"内存分析: 当前Mesh大小为:{gcProfiler_Ab.GetMermory_Mesh()}MB");
        DebugLog.Error($"内存分析：Textrue大小为:{gcProfiler_Ab.GetMermory_Textrue()}MB");
        DebugLog.Error($"内存分析: 所有Object大小为:{gcProfiler_Ab.GetMermory_All()}MB");
    }
}
