namespace Games.Common.FindPath;

/// <summary>
/// A greedy A* search on a grid with eight neighbours a cell. It finds a path whenever there is one, but not always the
/// shortest: its estimate is the squared distance, and a diagonal step is cheaper than a straight one.
/// </summary>
public class EAstar : EBinaryHeapCompare
{
    private const int mStraight = 20;
    private const int mDiagonal = 14;
    private const int Unseen = -1;
    private const int Closed = -2;

    /// <summary>The order of the neighbours decides between paths with equal scores.</summary>
    private static readonly (int Row, int Col)[] Steps =
    [
        (0, -1),
        (-1, 0),
        (1, 0),
        (0, 1),
        (1, -1),
        (-1, -1),
        (1, 1),
        (-1, 1),
    ];

    private readonly List<ENode> m_NodeList = [];

    /// <summary>For each cell, the index of its open node, or <see cref="Unseen"/> or <see cref="Closed"/>.</summary>
    private int[,] mSeekInfo = new int[0, 0];
    private EBinaryHeap? m_OpenListIndex;
    private IEstar? iEsatr;
    private int mMapRowNums;
    private int mMapColNums;

    public void setMapInfo(IEstar mapCtrl, int rowCount, int colCount)
    {
        (iEsatr, mMapRowNums, mMapColNums) = (mapCtrl, rowCount, colCount);
        mSeekInfo = new int[rowCount, colCount];
        m_OpenListIndex = new(rowCount * colCount, this);
    }

    public int compare(int index1, int index2) => m_NodeList[index1].score - m_NodeList[index2].score;

    /// <summary>Returns the path from the end back to the start, or null if the end cannot be reached.</summary>
    public List<EPoint>? searchPath(int srow, int scol, int erow, int ecol)
    {
        EBinaryHeap open = m_OpenListIndex ?? throw new InvalidOperationException("No map has been set.");
        Reset();
        Push(new(srow, scol, 0, 0, -1));
        while (open.lastIndex >= 0)
        {
            int current = open.popData();
            ENode node = m_NodeList[current];
            mSeekInfo[node.row, node.col] = Closed;
            if (node.row == erow && node.col == ecol)
                return makePath(current);
            Expand(current, erow, ecol);
        }
        return null;
    }

    private void Reset()
    {
        m_OpenListIndex!.setDefault();
        m_NodeList.Clear();
        for (int row = 0; row < mMapRowNums; row++)
        for (int col = 0; col < mMapColNums; col++)
            mSeekInfo[row, col] = Unseen;
    }

    private void Push(ENode node)
    {
        mSeekInfo[node.row, node.col] = m_NodeList.Count;
        m_NodeList.Add(node);
        m_OpenListIndex!.add(m_NodeList.Count - 1);
    }

    private void Expand(int current, int erow, int ecol)
    {
        ENode from = m_NodeList[current];
        foreach (var step in Steps)
        {
            int row = from.row + step.Row;
            int col = from.col + step.Col;
            if (!IsUsable(row, col))
                continue;
            int cost = from.cost + (step.Row == 0 || step.Col == 0 ? mStraight : mDiagonal);
            int estimate = (row - erow) * (row - erow) + (col - ecol) * (col - ecol);
            ENode reached = new(row, col, cost, cost + estimate, current);
            int known = mSeekInfo[row, col];
            if (known == Unseen)
                Push(reached);
            else if (m_NodeList[known].score > reached.score)
                m_NodeList[known] = reached; // It keeps its place in the heap.
        }
    }

    private bool IsUsable(int row, int col) =>
        (uint)row < mMapRowNums
        && (uint)col < mMapColNums
        && iEsatr!.canPass(row, col)
        && mSeekInfo[row, col] != Closed;

    private List<EPoint> makePath(int end)
    {
        List<EPoint> path = [];
        for (int index = end; index >= 0; index = m_NodeList[index].parentId)
            path.Add(new(m_NodeList[index].row, m_NodeList[index].col));
        return path;
    }
}
