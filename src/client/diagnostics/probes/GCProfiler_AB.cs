using Stage.Profiling;

/// <summary>
/// Sums the memory of all loaded objects of a kind, in MiB. Each object is rounded down by itself, so those below
/// 1 MiB do not count.
/// </summary>
public class GCProfiler_AB
{
    private const long MiB = 1 << 20;

    public double GetMermory_Mesh() => Sum<Mesh>("当前检测的Mesh对象为:");

    public double GetMermory_Textrue() => Sum<Texture>("当前检测的Texture对象为:");

    public double GetMermory_Renderer() => Sum<SceneMaterial>("当前检测的Material对象为:");

    public double GetMermory_All() => Sum<StageObject>(null);

    /// <param name="heading">Logged before each object's name; null logs nothing.</param>
    private static double Sum<T>(string? heading)
        where T : StageObject
    {
        double sum = 0;
        foreach (T found in ObjectTable.OfType<T>())
        {
            if (heading is not null)
                DebugLog.Info(heading + found.Name);
            sum += Profiler.GetRuntimeMemorySize(found) / MiB;
        }
        return sum;
    }
}
