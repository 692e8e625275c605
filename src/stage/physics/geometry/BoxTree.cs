namespace Stage.Collisions;

/// <summary>A bounding volume hierarchy over items that never move.</summary>
internal sealed class BoxTree
{
    /// <summary>Below this depth ranges are halved by count, which bounds the recursion for any input.</summary>
    private const int DeepestSpatialSplit = 48;

    /// <summary>
    /// Nodes are stored depth first. <c>Next</c> is the node that follows the subtree; <c>Item</c> is -1 except in
    /// leaves.
    /// </summary>
    private readonly record struct Node(Vector3 Min, Vector3 Max, int Next, int Item);

    private readonly Node[] nodes;

    /// <param name="items">Each item's number and bounds. The span is reordered.</param>
    public BoxTree(Span<(int Item, Bounds Box)> items)
    {
        nodes = new Node[Math.Max(items.Length * 2 - 1, 0)];
        if (items.Length > 0)
            Build(items, 0, 0);
    }

    public bool IsEmpty => nodes.Length == 0;
    public Bounds Bounds => IsEmpty ? default : Bounds.MinMax(nodes[0].Min, nodes[0].Max);

    /// <summary>Finds the next item that the volume touches. Start with a cursor of 0.</summary>
    public bool FindNext(in SweptBox volume, ref int cursor, out int item)
    {
        while (cursor < nodes.Length)
        {
            ref readonly Node node = ref nodes[cursor];
            bool touches = volume.Touches(node.Min, node.Max);
            cursor = touches ? cursor + 1 : node.Next;
            item = node.Item;
            if (touches && item >= 0)
                return true;
        }
        item = -1;
        return false;
    }

    private void Build(Span<(int Item, Bounds Box)> items, int at, int depth)
    {
        if (items.Length == 1)
        {
            nodes[at] = new(items[0].Box.Min, items[0].Box.Max, at + 1, items[0].Item);
            return;
        }
        int split = depth < DeepestSpatialSplit ? Partition(items) : 0;
        if (split == 0 || split == items.Length)
            split = items.Length / 2;
        var (left, right) = (at + 1, at + split * 2);
        Build(items[..split], left, depth + 1);
        Build(items[split..], right, depth + 1);
        Vector3 min = Vector3.Min(nodes[left].Min, nodes[right].Min);
        Vector3 max = Vector3.Max(nodes[left].Max, nodes[right].Max);
        nodes[at] = new(min, max, nodes[right].Next, -1);
    }

    /// <summary>Moves the items in the lower half of the longest axis to the front, and returns their number.</summary>
    private static int Partition(Span<(int Item, Bounds Box)> items)
    {
        var (min, max) = (items[0].Box.Center, items[0].Box.Center);
        foreach (var (_, box) in items)
            (min, max) = (Vector3.Min(min, box.Center), Vector3.Max(max, box.Center));
        Vector3 size = max - min;
        int axis = size.X >= size.Y ? 0 : 1;
        if (size.Z > size[axis])
            axis = 2;
        float middle = (min[axis] + max[axis]) * 0.5f;
        int split = 0;
        for (int i = 0; i < items.Length; i++)
            if (items[i].Box.Center[axis] < middle)
            {
                (items[split], items[i]) = (items[i], items[split]);
                split++;
            }
        return split;
    }
}
