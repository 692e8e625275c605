using System.Runtime.InteropServices;

namespace Stage.Graphics;

/// <summary>A mesh or dynamic geometry that code has submitted for one frame, without a renderer.</summary>
internal sealed class LooseDraw
{
    public readonly PropertyBlock Block = new();
    public DrawCall Call;
    public Bounds Bounds;
    public int Layer;
}

/// <summary>
/// The loose draws of this frame. Their objects are pooled, so that submitting one allocates nothing.
/// </summary>
internal sealed class LooseDraws
{
    private readonly List<LooseDraw> draws = [];
    private int count;

    public ReadOnlySpan<LooseDraw> All => CollectionsMarshal.AsSpan(draws)[..count];

    public void Add(in DrawCall call, Bounds bounds, int layer, PropertyBlock? block)
    {
        if (count == draws.Count)
            draws.Add(new());
        LooseDraw draw = draws[count++];
        draw.Block.CopyFrom(block);
        draw.Call = call with { Block = block is null ? null : draw.Block };
        draw.Bounds = bounds;
        draw.Layer = layer;
    }

    public void Clear()
    {
        foreach (LooseDraw draw in All)
        {
            draw.Call = default;
            draw.Block.Clear();
        }
        count = 0;
    }
}
