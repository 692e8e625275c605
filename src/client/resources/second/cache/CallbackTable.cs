namespace VQ.Resource;

/// <summary>
/// Callbacks that wait for something by name, served in the order in which they were added. A callback may add others
/// or clear the table, and one that throws does not stop the rest.
/// </summary>
internal sealed class CallbackTable<T>
    where T : StageObject
{
    private readonly Dictionary<string, Queue<Action<string, T?>?>> waiting = [];

    public bool Has(string name) => waiting.ContainsKey(name);

    public void Add(string name, Action<string, T?>? callback)
    {
        if (!waiting.TryGetValue(name, out var queue))
            waiting[name] = queue = [];
        queue.Enqueue(callback);
    }

    /// <summary>Returns true if the oldest callback of that name, which must exist, is null.</summary>
    public bool IsNextNull(string name) => waiting[name].Peek() is null;

    /// <summary>Removes the oldest callback of that name, which must exist, and calls it.</summary>
    public void ServeNext(string name, T? result)
    {
        var queue = waiting[name];
        var callback = queue.Dequeue();
        if (queue.Count == 0)
            waiting.Remove(name);
        DebugLog.Guard(() => callback?.Invoke(name, result));
    }

    /// <summary>Serves those that wait now. A callback that asks again keeps waiting.</summary>
    public void ServeAll(string name, T? result)
    {
        if (!waiting.TryGetValue(name, out var queue))
            return;
        for (int left = queue.Count; left > 0 && waiting.GetValueOrDefault(name) == queue; left--)
            ServeNext(name, result);
    }

    public void Clear() => waiting.Clear();
}
