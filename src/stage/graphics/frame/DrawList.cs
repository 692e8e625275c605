using System.Runtime.InteropServices;

namespace Stage.Graphics;

/// <summary>
/// A camera's draws, sorted by sorting layer, sorting order, render queue and priority. Within those, transparent draws
/// go back to front. Opaque draws go front to back in coarse depth bands, and are grouped by shader, texture and
/// material within a band, because state changes cost more than a little overdraw. The sort is stable.
/// </summary>
internal sealed class DrawList
{
    /// <param name="Source">A renderer, a <see cref="LooseDraw"/> or a canvas.</param>
    public readonly record struct Item(object Source, SceneMaterial? Material, int SubMesh);

    private readonly record struct Key(ulong Order, ulong State, int Index) : IComparable<Key>
    {
        public int CompareTo(Key other) =>
            Order != other.Order ? Order.CompareTo(other.Order)
            : State != other.State ? State.CompareTo(other.State)
            : Index - other.Index;
    }

    private readonly List<Item> items = [];
    private readonly List<Key> keys = [];
    private bool isSorted = true;

    public ReadOnlySpan<Item> Items => CollectionsMarshal.AsSpan(items);

    public void AddTransparent(in Item item, int layer, int order, int queue, float depth, int priority = 0) =>
        Add(item, Group(layer, order, queue, priority), Sortable(-depth) >> 5);

    /// <param name="coat">
    /// Zero for a sub-mesh's own material. Further materials that draw it again count up from 1, and keep that order.
    /// </param>
    public void AddOpaque(in Item item, int layer, int order, int queue, float depth, int coat = 0, int priority = 0)
    {
        SceneMaterial material = item.Material!;
        Texture? texture = material.MainTexture;
        // Each band reaches twice as far as the one before.
        ulong band = depth > 1f ? (ulong)Math.Min(MathF.ILogB(depth), 30) + 1 : 0;
        ulong state =
            (ulong)(ushort)material.Shader.InstanceId << 48
            | (ulong)(ushort)(texture == null ? 0 : texture.InstanceId) << 32
            | (ulong)(ushort)material.InstanceId << 16
            | Sortable(depth) >> 16;
        Add(item, Group(layer, order, queue, priority) | band << 8 | (uint)Math.Clamp(coat, 0, 255), state);
    }

    public void Sort()
    {
        if (!isSorted)
            CollectionsMarshal.AsSpan(keys).Sort(CollectionsMarshal.AsSpan(items));
    }

    public void Clear()
    {
        items.Clear();
        keys.Clear();
        isSorted = true;
    }

    private void Add(in Item item, ulong order, ulong state)
    {
        Key key = new(order, state, keys.Count);
        isSorted = isSorted && (keys.Count == 0 || keys[^1].CompareTo(key) < 0);
        keys.Add(key);
        items.Add(item);
    }

    /// <summary>Returns the upper 51 bits of a sort key.</summary>
    private static ulong Group(int layer, int order, int queue, int priority) =>
        (ulong)(uint)(Math.Clamp(layer, -128, 127) + 128) << 56
        | (ulong)(uint)(Math.Clamp(order, -32768, 32767) + 32768) << 40
        | (ulong)(uint)Math.Clamp(queue, 0, 8191) << 27
        | (ulong)(uint)(Math.Clamp(priority, -8192, 8191) + 8192) << 13;

    /// <summary>Maps a float to an unsigned integer that sorts the same way.</summary>
    private static uint Sortable(float value)
    {
        uint bits = BitConverter.SingleToUInt32Bits(value);
        return (bits & 0x80000000) != 0 ? ~bits : bits | 0x80000000;
    }
}
