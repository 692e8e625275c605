namespace Stage;

/// <summary>A rectangle of a texture, with a pivot and a border that stays unstretched.</summary>
public sealed class Sprite : StageObject
{
    private (Vector2[] Corners, int[] Triangles)? geometry;
    private Vector2[][]? physicsShapes;

    /// <param name="pivot">In fractions of the rectangle.</param>
    /// <param name="border">Left, bottom, right, top in pixels.</param>
    public static Sprite Create(
        Texture2D texture,
        Rect rect,
        Vector2 pivot,
        float pixelsPerUnit = 100f,
        Vector4 border = default
    ) =>
        new()
        {
            Name = texture.Name,
            Texture = texture,
            Rect = rect,
            Pivot = pivot,
            PixelsPerUnit = pixelsPerUnit,
            Border = border,
        };

    public Texture2D Texture
    {
        get;
        set => Change(ref field, value);
    } = null!;
    public Rect Rect
    {
        get;
        set => Change(ref field, value);
    }
    public Vector2 Pivot
    {
        get;
        set => Change(ref field, value);
    } = new(0.5f, 0.5f);
    public float PixelsPerUnit
    {
        get;
        set => Change(ref field, value);
    } = 100f;
    public Vector4 Border { get; set; }

    /// <summary>The picture's texture coordinates: left, bottom, right, top.</summary>
    public Vector4 OuterUv =>
        new(Rect.X / Texture.Width, Rect.Y / Texture.Height, Rect.XMax / Texture.Width, Rect.YMax / Texture.Height);

    /// <summary>The texture coordinates of the area inside the border.</summary>
    public Vector4 InnerUv =>
        new(
            (Rect.X + Border.X) / Texture.Width,
            (Rect.Y + Border.Y) / Texture.Height,
            (Rect.XMax - Border.Z) / Texture.Width,
            (Rect.YMax - Border.W) / Texture.Height
        );

    /// <summary>The sprite's bounds relative to its pivot, in world units.</summary>
    public Bounds Bounds => new((Vector2.One * 0.5f - Pivot) * Rect.Size / PixelsPerUnit, Rect.Size / PixelsPerUnit);

    /// <summary>True if the sprite covers only part of its texture, as in an atlas.</summary>
    public bool IsPacked => Rect.Width < Texture.Width || Rect.Height < Texture.Height;

    /// <summary>The vertices in fractions of the rectangle.</summary>
    private Vector2[] Corners => geometry?.Corners ?? Whole;
    private static readonly Vector2[] Whole = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)];

    /// <summary>The vertices relative to the pivot, in world units.</summary>
    public Vector2[] Vertices => Array.ConvertAll(Corners, InUnits);
    public Vector2[] Uv => Array.ConvertAll(Corners, UvAt);
    public int[] Triangles => [.. geometry?.Triangles ?? [0, 1, 2, 0, 2, 3]];

    /// <summary>Sets the geometry that a <see cref="SpriteRenderer"/> draws instead of the whole rectangle.</summary>
    /// <param name="vertices">In pixels from the rectangle's lower left corner.</param>
    public void OverrideGeometry(Vector2[] vertices, int[] triangles)
    {
        if (triangles.Length % 3 != 0 || triangles.Any(index => (uint)index >= vertices.Length))
            throw new ArgumentException($"{Name}: these are no triangles of its vertices.");
        Change(ref geometry, (Array.ConvertAll(vertices, InFractions), [.. triangles]));
    }

    /// <summary>The number of collision outlines. The default is one, the sprite's rectangle.</summary>
    public int PhysicsShapeCount => physicsShapes?.Length ?? 1;

    /// <summary>Returns an outline relative to the pivot, in world units.</summary>
    public Vector2[] GetPhysicsShape(int shape) => Array.ConvertAll((physicsShapes ?? [Whole])[shape], InUnits);

    /// <param name="shapes">In pixels from the rectangle's lower left corner.</param>
    public void OverridePhysicsShapes(Vector2[][] shapes) =>
        physicsShapes = Array.ConvertAll(shapes, shape => Array.ConvertAll(shape, InFractions));

    internal override Sprite Copy()
    {
        Sprite copy = CopyMembersTo(new Sprite());
        (copy.geometry, copy.physicsShapes) = (geometry, physicsShapes);
        return copy;
    }

    /// <summary>
    /// The geometry as quads, in fractions of the rectangle. A triangle is a quad whose last two corners are equal.
    /// </summary>
    internal Vector2[] Quads =>
        geometry is var (corners, triangles)
            ? [.. triangles.Chunk(3).SelectMany(t => t.Append(t[2])).Select(i => corners[i])]
            : Whole;

    /// <summary>Incremented on every change that affects rendering.</summary>
    internal int Version { get; private set; }

    private void Change<T>(ref T setting, T value) => (setting, Version) = (value, Version + 1);

    internal Vector2 UvAt(Vector2 fraction) =>
        new((Rect.X + fraction.X * Rect.Width) / Texture.Width, (Rect.Y + fraction.Y * Rect.Height) / Texture.Height);

    private Vector2 InFractions(Vector2 pixels) => new(pixels.X / Rect.Width, pixels.Y / Rect.Height);

    private Vector2 InUnits(Vector2 fraction) => (fraction - Pivot) * Rect.Size / PixelsPerUnit;
}
