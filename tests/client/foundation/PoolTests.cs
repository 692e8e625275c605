/*
 * Checks the object pool, the list class and the pooled stream buffers. Pooled things are handed
 * out again after Recycle, so the tests look at which instance comes back and in what state.
 */
using VQ.Base;

namespace Client.Tests;

public sealed class PoolTests
{
    private sealed class Record : IResetable
    {
        public string Life = "";

        public void New() => Life += "taken ";

        public void Reset() => Life += "back ";
    }

    /// <summary>
    /// Recycled objects are reused last in, first out, by both pairs of methods on one store. New
    /// is also called on a freshly made object, which is why Life starts with taken.
    /// </summary>
    [Fact]
    public void What_came_back_last_is_taken_next_and_told_of_both()
    {
        VQ_ObjectPool<Record> pool = new();
        Record first = pool.New();
        Record second = pool.NewThreadSafe();
        pool.Recycle(first);
        pool.RecycleThreadSafe(second);
        Assert.Same(second, pool.New());
        Assert.Equal("taken back taken ", second.Life);
        pool.Clear();
        Assert.NotSame(first, pool.New());
    }

    /// <summary>
    /// The same random steps run on both lists, with a fixed seed so that a failure can be
    /// repeated. An index outside the list appends.
    /// </summary>
    [Fact]
    public void The_list_does_what_a_plain_one_does()
    {
        Random random = new(1);
        BetterList<int> list = new();
        List<int> plain = [];
        for (int i = 0; i < 100; i++)
        {
            int at = random.Next(-1, plain.Count + 2);
            int item = random.Next(40);
            list.Insert(at, item);
            plain.Insert(at < 0 || at > plain.Count ? plain.Count : at, item);
            if (i % 4 == 0)
                Assert.Equal(plain.Remove(i / 4), list.Remove(i / 4));
        }
        Assert.Equal(plain, list);
        // Only the last digit is compared, so ties are common. OrderBy is stable, and the sort has
        // to be so too.
        list.Sort((a, b) => a % 10 - b % 10);
        Assert.Equal(plain.OrderBy(item => item % 10), list.ToArray()!);
    }

    [Fact]
    public void A_stream_buffer_comes_back_empty_with_the_rights_of_its_new_user()
    {
        VQ_StreamBuffer buffer = VQ_StreamBufferPool.GetStream(5, true, true);
        buffer.BinaryWriter.Write(-1);
        byte[] copy = buffer.ToArray(3, 2);
        VQ_StreamBufferPool.Recycle(buffer);
        // The copy is compared after recycling, so it must not share the buffer's memory.
        Assert.Equal([0xFF, 0], copy);
        // Buffers are pooled by exact size: a request for 4 bytes does not get the free one of 5.
        Assert.NotSame(buffer, VQ_StreamBufferPool.GetStream(4, true, true));
        Assert.Same(buffer, VQ_StreamBufferPool.GetStream(5, false, true));
        Assert.Equal(new byte[5], buffer.BinaryReader.ReadBytes(9));
        Assert.Throws<InvalidOperationException>(() => buffer.BinaryWriter);
    }
}
