namespace Stage.Graphics;

/// <summary>
/// World-space quads that are rebuilt every frame: sprites, particles, trails, lines and beams. Clearing keeps the
/// memory, and drawing streams the vertices straight to the GPU, so reusing one instance produces no garbage. Draw it
/// with <see cref="GraphicsWorld.DrawGeometry"/>.
/// </summary>
public sealed class DynamicGeometry
{
    private DynamicVertex[] vertices = [];
    private Vector4[] customData = [];
    private int count;
    private int customCount;

    /// <summary>Four vertices per quad, clockwise. A triangle is a quad whose last two vertices are equal.</summary>
    public ReadOnlySpan<DynamicVertex> Vertices => vertices.AsSpan(0, count);
    public int QuadCount => count / 4;
    public bool IsEmpty => count == 0;

    /// <summary>Empty, or two vectors per vertex, which shaders read as vertexUv2 and vertexUv3.</summary>
    public ReadOnlySpan<Vector4> CustomData => customData.AsSpan(0, customCount == count * 2 ? customCount : 0);

    public void Clear() => (count, customCount) = (0, 0);

    /// <summary>Appends quads and returns their vertices, all of which the caller must write.</summary>
    public Span<DynamicVertex> AddQuads(int quads) => Append(ref vertices, ref count, quads * 4);

    /// <summary>Adds the custom data of the next quads. It is drawn only if every quad has some.</summary>
    public void AddCustomData(int quads, Vector4 first, Vector4 second)
    {
        Span<Vector4> added = Append(ref customData, ref customCount, quads * 8);
        for (int i = 0; i < added.Length; i += 2)
            (added[i], added[i + 1]) = (first, second);
    }

    public Bounds CalculateBounds()
    {
        Vector3 min = IsEmpty ? default : vertices[0].Position;
        Vector3 max = min;
        foreach (ref readonly DynamicVertex vertex in Vertices)
            (min, max) = (Vector3.Min(min, vertex.Position), Vector3.Max(max, vertex.Position));
        return Bounds.MinMax(min, max);
    }

    private static Span<T> Append<T>(ref T[] items, ref int used, int length)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(length);
        if (used + length > items.Length)
            Array.Resize(ref items, Math.Max(used + length, items.Length * 2));
        used += length;
        return items.AsSpan(used - length, length);
    }
}
