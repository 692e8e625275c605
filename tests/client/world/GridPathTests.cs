using Games.Common.FindPath;

namespace Client.Tests;

public sealed class GridPathTests
{
    private sealed record Map(string[] Rows) : IEstar
    {
        public bool canPass(int row, int col) => Rows[row][col] != '#';
    }

    private sealed class ByValue : EBinaryHeapCompare
    {
        public int compare(int index1, int index2) => index1 - index2;
    }

    [Theory]
    [InlineData("#", 0, 0, "<0,0>")]
    [InlineData(".#.", 0, 2, null)]
    [InlineData(".#/#.", 1, 1, "<1,1><0,0>")]
    [InlineData(".../...", 0, 2, "<0,2><1,1><0,0>")] // Two diagonal steps are cheaper than two straight ones.
    [InlineData(".#./.#./...", 0, 2, "<0,2><1,2><2,1><1,0><0,0>")]
    public void Paths_from_the_corner_run_end_first(string map, int row, int col, string? expected)
    {
        string[] rows = map.Split('/');
        EAstar search = new();
        search.setMapInfo(new Map(rows), rows.Length, rows[0].Length);
        for (int turn = 0; turn < 2; turn++)
            Assert.Equal(
                expected,
                search.searchPath(0, 0, row, col)?.Aggregate("", (text, at) => text + at.toString())
            );
    }

    [Fact]
    public void The_heap_sorts_and_refuses_to_overflow_or_underflow()
    {
        Random random = new(1);
        int[] values = [.. Enumerable.Range(0, 50).Select(_ => random.Next(30))];
        EBinaryHeap heap = new(values.Length, new ByValue());
        Array.ForEach(values, heap.add);
        Assert.Throws<IndexOutOfRangeException>(() => heap.add(0));
        Assert.Equal(values.Order(), Array.ConvertAll(values, _ => heap.popData()));
        Assert.Throws<IndexOutOfRangeException>(() => heap.popData());
    }
}
