using System.Runtime.InteropServices;

namespace Stage.Graphics;

/// <summary>
/// A camera's draws, sorted by sorting layer, sorting order, render queue and distance. The sort is stable.
/// </summary>
internal sealed class DrawList
{
    /// <param name="Source">A renderer, a <see cref="LooseMesh"/> or a canvas.</param>
    public readonly record struct Item(ulong Key, int Number, object Source, SceneMaterial? Material, int SubMesh)
        : IComparable<Item>
    {
        public int CompareTo(Item other) => Key != other.Key ? Key.CompareTo(other.Key) : Number - other.Number;
    }

    private readonly List<Item> items = [];
    private ulong lastKey;
    private bool isInOrder = true;

    public ReadOnlySpan<Item> Items => CollectionsMarshal.AsSpan(items);

    public void Add(
        object source,
        SceneMaterial? material,
        int subMesh,
        int layer,
        int order,
        int queue,
        float distance
    )
    {
        uint bits = BitConverter.SingleToUInt32Bits(distance);
        bits = (bits & 0x80000000) != 0 ? ~bits : bits | 0x80000000; // makes floats sort as unsigned integers
        ulong key =
            (ulong)(uint)Math.Clamp(layer + 128, 0, 255) << 56
            | (ulong)(uint)Math.Clamp(order + 32768, 0, 65535) << 40
            | (ulong)(uint)Math.Clamp(queue, 0, 8191) << 27
            | bits >> 5;
        isInOrder &= key >= lastKey;
        lastKey = key;
        items.Add(new(key, items.Count, source, material, subMesh));
    }

    public void Sort()
    {
        if (!isInOrder)
            items.Sort();
    }

    public void Clear()
    {
        items.Clear();
        (lastKey, isInOrder) = (0, true);
    }
}
