namespace Games.Common.FindPath;

/// <summary>The order of an <see cref="EBinaryHeap"/>.</summary>
public interface EBinaryHeapCompare
{
    /// <summary>Returns a negative number if the first element ranks before the second.</summary>
    int compare(int index1, int index2);
}
