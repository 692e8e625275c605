namespace VQ.UI;

/// <summary>
/// Where things of different lengths lie that follow each other. Sums are worked out when they are asked for, and kept.
/// </summary>
/// <param name="step">From the start of one thing to the start of the next.</param>
internal sealed class Spans(Func<int, float> step)
{
    private readonly List<double> starts = [0];

    public float Start(int index)
    {
        starts.EnsureCapacity(index + 1);
        while (starts.Count <= index)
            starts.Add(starts[^1] + step(starts.Count - 1));
        return (float)starts[index];
    }

    /// <summary>The last one of so many that starts no later than here; -1 if none does.</summary>
    public int At(float place, int count)
    {
        Start(count);
        int found = starts.BinarySearch(0, count, place, null);
        return found >= 0 ? found : ~found - 1;
    }

    /// <summary>The lengths changed from this one on.</summary>
    public void Forget(int index)
    {
        if (starts.Count > index + 1)
            starts.RemoveRange(index + 1, starts.Count - index - 1);
    }
}
