using System.Runtime.InteropServices;

namespace Stage;

/// <summary>
/// Every object that lives, scene objects and assets alike, without keeping any alive. Any thread may ask.
/// </summary>
public static class ObjectTable
{
    private const int LeastSweep = 4096;

    [PerProcess]
    private static readonly Dictionary<int, WeakGCHandle<StageObject>> All = [];
    private static readonly Lock Gate = new();

    [PerProcess]
    private static int sweepAt = LeastSweep;

    /// <summary>The living object of this number, or none.</summary>
    public static StageObject? Find(int instanceId)
    {
        lock (Gate)
            return All.TryGetValue(instanceId, out var held) && held.TryGetTarget(out var o) ? o : null;
    }

    /// <summary>
    /// All living objects of a type, inactive ones and templates included. Slow: it looks at every object there is.
    /// </summary>
    public static List<T> OfType<T>()
        where T : class
    {
        List<T> found = [];
        lock (Gate)
            foreach (var held in All.Values)
                if (held.TryGetTarget(out var o) && o is T wanted)
                    found.Add(wanted);
        return found;
    }

    internal static void Add(StageObject o)
    {
        lock (Gate)
        {
            if (All.Count >= sweepAt)
                Sweep();
            All[o.InstanceId] = new(o);
        }
    }

    internal static void Remove(StageObject o)
    {
        lock (Gate)
            Remove(o.InstanceId);
    }

    private static void Remove(int instanceId)
    {
        if (All.Remove(instanceId, out var held))
            held.Dispose();
    }

    /// <summary>Forgets those that were collected without ever being destroyed.</summary>
    private static void Sweep()
    {
        foreach (var (id, held) in All)
            if (!held.TryGetTarget(out _))
                Remove(id);
        sweepAt = Math.Max(LeastSweep, All.Count * 2);
    }
}
