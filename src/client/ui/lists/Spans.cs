namespace VQ.UI;

/// <summary>
/// The start offsets of consecutive items of varying length, as lazily computed and cached prefix sums.
/// </summary>
/// <param name="step">Returns the distance from the start of an item to the start of the next.</param>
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

    /// <summary>Returns the index of the last item that starts at or before the position, or -1.</summary>
    public int At(float place, int count)
    {
        Start(count);
        int found = starts.BinarySearch(0, count, place, null);
        return found >= 0 ? found : ~found - 1;
    }

    /// <summary>Invalidates the cached sums from this index on.</summary>
    public void Invalidate(int index)
    {
        if (starts.Count > index + 1)
            starts.RemoveRange(index + 1, starts.Count - index - 1);
    }
}
