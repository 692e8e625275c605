using System.Runtime.InteropServices;

namespace Stage;

/// <summary>A weak table of all live scene objects, components and assets. It is thread-safe.</summary>
public static class ObjectTable
{
    private const int MinSweepSize = 4096;

    [PerProcess]
    private static readonly Dictionary<int, WeakGCHandle<StageObject>> All = [];
    private static readonly Lock Gate = new();

    [PerProcess]
    private static int sweepAt = MinSweepSize;

    /// <summary>Returns the live object with this instance ID, or null.</summary>
    public static StageObject? Find(int instanceId)
    {
        lock (Gate)
            return All.TryGetValue(instanceId, out var held) && held.TryGetTarget(out var o) ? o : null;
    }

    /// <summary>
    /// Returns all live objects of a type, including inactive ones and templates. This scans the whole table.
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

    /// <summary>Removes the entries of objects that were garbage-collected without being destroyed.</summary>
    private static void Sweep()
    {
        foreach (var (id, held) in All)
            if (!held.TryGetTarget(out _))
                Remove(id);
        sweepAt = Math.Max(MinSweepSize, All.Count * 2);
    }
}
