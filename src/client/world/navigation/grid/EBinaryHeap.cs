namespace Games.Common.FindPath;

/// <summary>A binary min-heap of node indices, with a fixed capacity.</summary>
public class EBinaryHeap(int capacity, EBinaryHeapCompare compare)
{
    private readonly int[] mData = new int[capacity];

    /// <summary>The slot of the last element, or -1 if the heap is empty.</summary>
    public int lastIndex { get; private set; } = -1;

    public void setDefault()
    {
        lastIndex = -1;
        Array.Fill(mData, int.MaxValue);
    }

    public void add(int element)
    {
        if (lastIndex + 1 == mData.Length)
            throw new IndexOutOfRangeException("the array is full");
        mData[++lastIndex] = element;
        moveUp(lastIndex);
    }

    public int popData()
    {
        if (lastIndex < 0)
            throw new IndexOutOfRangeException("pop 超出下标");
        int first = mData[0];
        mData[0] = mData[lastIndex];
        moveDown(0);
        lastIndex--;
        return first;
    }

    /// <summary>Compares all the way to the root, which also lifts ancestors whose score has improved.</summary>
    public void moveUp(int slot)
    {
        while (slot > 0)
        {
            int parent = (slot - 1) / 2;
            if (RanksBefore(slot, parent))
                swap(mData, slot, parent);
            slot = parent;
        }
    }

    public void moveDown(int slot)
    {
        for (int left = 2 * slot + 1; left <= lastIndex; left = 2 * slot + 1)
        {
            int child = left == lastIndex || RanksBefore(left, left + 1) ? left : left + 1;
            if (!RanksBefore(child, slot))
                return;
            swap(mData, slot, child);
            slot = child;
        }
    }

    public static void swap(int[] data, int i, int j) => (data[i], data[j]) = (data[j], data[i]);

    private bool RanksBefore(int slot, int other) => compare.compare(mData[slot], mData[other]) < 0;
}
