using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Stage;
using Stage.Navigation;

namespace Stage.Tests;

public sealed class PathFindingTests : NavigationTest
{
    private readonly byte[] file;

    /// <summary>A low platform, and a gate across the map from x = 12 to 14 that only flag 2 opens.</summary>
    public PathFindingTests()
    {
        Block(2, 14, 6, 18, 0, 0.25f);
        Baker.AddArea(Box(12, 0, 14, 20), "Door", 2);
        file = Baker.Bake(new()).ToBytes();
        PathFinding.SetPolyPickExtern(0.5f, 500, 0.5f);
        Assert.True(PathFinding.LoadNavData(file));
    }

    private static float[] Take(IntPtr buffer, int length)
    {
        float[] numbers = new float[length];
        Marshal.Copy(buffer, numbers, 0, length);
        PathFinding.ClearIntPtr(buffer);
        return numbers;
    }

    private static float[] Path(float[]? start, float[] end, int flags)
    {
        PathFinding.FindNavPath(start, end, flags, out IntPtr buffer, out int length);
        return Take(buffer, length);
    }

    [Fact]
    public void Points_are_z_y_x_and_a_path_has_both_ends_or_nothing()
    {
        Assert.Equal([3, 0, 1, 5, 0, 18], Path([3, 100, 1], [5, -100, 18], 3));
        Assert.Empty(Path([3, 0, 1], [5, 0, 18], 1));
        Assert.Empty(Path([3, 0, -0.1f], [5, 0, 18], 3));
        Assert.Empty(Path([3, 0, float.NaN], [5, 0, 18], 3));
        Assert.Empty(Path(null, [5, 0, 18], 3));
        Assert.Equal(0.25f, PathFinding.GetPolyHeight([16, 40, 4], 1));
        PathFinding.ClearIntPtr(IntPtr.Zero);
    }

    [Theory]
    [InlineData(1, 1000, 1, true, 12, -1)]
    [InlineData(1, 1000, 3, true, 19.5f, -1)]
    [InlineData(1, 8, 1, true, 8, 0)] // no wall is met, yet the cast succeeds
    [InlineData(-5, 8, 1, false, 0, 0)]
    public void A_cast_stops_at_walls_and_closed_flags(
        float fromX,
        float toX,
        int flags,
        bool casts,
        float stopX,
        float normalX
    )
    {
        Assert.Equal(casts, PathFinding.Raycast([3, 0, fromX], [3, 0, toX], flags, out IntPtr stop, out IntPtr normal));
        Assert.Equal(stopX, Take(stop, 3)[2], 0.001f);
        Assert.Equal([0, 0, normalX], Take(normal, 3));
    }

    [Fact]
    public void A_cut_or_flipped_file_is_logged_and_leaves_the_mesh_as_it_was()
    {
        Random random = new(1);
        for (int i = 0; i < 200; i++)
        {
            byte[] damaged = i % 2 == 0 ? file[..(i < 30 ? i : random.Next(file.Length))] : [.. file];
            if (i % 2 == 1)
                damaged[i < 30 ? i / 2 : random.Next(file.Length)] ^= (byte)random.Next(1, 256);
            Assert.False(PathFinding.LoadNavData(damaged));
        }

        Assert.Equal(200, Log.Count(line => line.Kind == LogKind.Error));
        Assert.Equal(6, Path([3, 0, 1], [5, 0, 18], 3).Length);
    }

    [Fact]
    public void Nonsense_with_a_matching_checksum_is_refused_or_harmless()
    {
        Random random = new(2);
        int[] extremes = [int.MaxValue, -1, 0, 1, 70, 16384, 0x7fffff, BitConverter.SingleToInt32Bits(1e30f)];
        for (int i = 0; i < 1000; i++)
        {
            byte[] forged = [.. file];
            int at = 12 + (i % 2 == 0 ? random.Next(16) * 4 : 50 + random.Next(2000) * 4);
            BinaryPrimitives.WriteInt32LittleEndian(forged.AsSpan(at), extremes[random.Next(extremes.Length)]);
            uint crc = ~forged[12..].Aggregate(uint.MaxValue, System.Numerics.BitOperations.Crc32C);
            BinaryPrimitives.WriteUInt32LittleEndian(forged.AsSpan(8), crc);

            long before = GC.GetAllocatedBytesForCurrentThread();
            PathFinding.LoadNavData(forged);
            Assert.All(Path([3, 0, 1], [15, 0, 18], 3), number => Assert.True(float.IsFinite(number)));
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 10 << 20);
        }
        Assert.DoesNotContain(Log, line => line.Text.Contains("checksum"));
    }
}
