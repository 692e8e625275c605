/*
 * Stores items in a growable array that callers may also reach directly through the public fields.
 * The first size slots are the list, and the rest is spare room that may hold old items. Add makes
 * room when the array is full, Insert builds on Add, and Remove and Pop go through RemoveAt, which
 * closes the gap. Nothing here locks.
 */
using System.Collections;

namespace VQ.Base;

/// <summary>A list that exposes its backing array and keeps it when cleared.</summary>
public sealed class BetterList<T> : IEnumerable<T>
{
    /// <summary>
    /// Null until the first Add, and again after Release or after Trim on an empty list.
    /// </summary>
    public T[]? buffer;
    public int size;

    /// <summary>
    /// Checked against the array's length, not size: with 3 items in 32 slots, index 10 reaches a
    /// spare slot without an exception.
    /// </summary>
    public T this[int i]
    {
        get => buffer![i];
        set => buffer![i] = value;
    }

    public IEnumerator<T> GetEnumerator()
    {
        for (int i = 0; i < size; i++)
            yield return buffer![i];
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public void Add(T item)
    {
        // Capacity goes 32, 64, 128. The minimum of 32 also covers a null buffer and a small one
        // left by Trim.
        if (buffer is null || size == buffer.Length)
            Array.Resize(ref buffer, Math.Max(32, size * 2));
        buffer[size++] = item;
    }

    /// <summary>An index outside the list appends.</summary>
    public void Insert(int index, T item)
    {
        // Appending first secures the room. Inserting X at 1 into A B C gives A B C X, then B and
        // C move up one place and X overwrites index 1: A X B C.
        Add(item);
        if (index < 0 || index >= size - 1)
            return;
        Array.Copy(buffer!, index, buffer!, index + 1, size - 1 - index);
        buffer![index] = item;
    }

    public bool Contains(T item) => IndexOf(item) >= 0;

    public int IndexOf(T item) => buffer is null ? -1 : Array.IndexOf(buffer, item, 0, size);

    public bool Remove(T item)
    {
        int index = IndexOf(item);
        // For a missing item the index is -1, which RemoveAt ignores.
        RemoveAt(index);
        return index >= 0;
    }

    public void RemoveAt(int index)
    {
        if (index < 0 || index >= size)
            return;
        // The size drops before the count is worked out: removing index 1 of 4 makes size 3 and
        // moves 2 items. The freed last slot is then cleared to let go of its reference.
        Array.Copy(buffer!, index + 1, buffer!, index, --size - index);
        buffer![size] = default!;
    }

    public T? Pop()
    {
        if (size == 0)
            return default;
        T last = buffer![size - 1];
        RemoveAt(size - 1);
        return last;
    }

    /// <summary>
    /// Copies the used part. The result is null, not an empty array, while there is no buffer.
    /// </summary>
    public T[]? ToArray() => buffer?[..size];

    public void Trim()
    {
        if (size == 0)
            buffer = null;
        else
            Array.Resize(ref buffer, size);
    }

    /// <summary>Keeps the backing array, including the references in it.</summary>
    public void Clear() => size = 0;

    public void Release() => (buffer, size) = (null, 0);

    /// <summary>A stable sort.</summary>
    public void Sort(Comparison<T> compare)
    {
        // Each pass swaps neighbours that are out of order. Pairs before the first swap were in
        // order, so the next pass starts one place before it. 2 3 1 becomes 2 1 3, then 1 2 3; a
        // pass without swaps leaves firstSwap at size, which ends the loop.
        for (int start = 0, firstSwap; start < size - 1; start = Math.Max(0, firstSwap - 1))
        {
            firstSwap = size;
            for (int i = start; i < size - 1; i++)
            {
                // Equal items stay put, which keeps the sort stable. A comparison that returns
                // more than 0 for both orders of a pair would swap them forever.
                if (compare(buffer![i], buffer[i + 1]) <= 0)
                    continue;
                (buffer[i], buffer[i + 1]) = (buffer[i + 1], buffer[i]);
                firstSwap = Math.Min(firstSwap, i);
            }
        }
    }
}
