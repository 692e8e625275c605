/*
 * Turns a sprite into quads in world space: one for the whole picture, or one per triangle when
 * the sprite has its own geometry. InWorld yields a corner and two edges, from which both Bounds
 * and AddTo work. AddTo appends to the batch it is given, while Fill empties a shared one for a
 * single draw.
 */
using Stage.Graphics;

namespace Stage;

/// <summary>Draws a sprite in the scene, facing -z.</summary>
public sealed class SpriteRenderer : Renderer
{
    /// <summary>
    /// Shared by all sprite renderers and refilled by each Fill, so a call must be drawn before the
    /// next Fill.
    /// </summary>
    private static readonly SpriteBatch Alone = new();
    private Color32 tint = Color.White;

    public Sprite? Sprite { get; set; }
    public Color Color { get; set => tint = field = value; } = Color.White;
    public bool FlipX { get; set; }
    public bool FlipY { get; set; }
    /// <summary>Stretches the picture to this size in units; zero: its own.</summary>
    public Vector2 Size { get; set; }

    protected override void WhenCreated()
    {
        if (SharedMaterials.Length == 0) SharedMaterial = StageHost.Current.Graphics.BuiltIn.Sprite;
    }

    /// <summary>None when there is nothing to show.</summary>
    internal Texture2D? Texture => Sprite == null || Sprite.Texture == null ? null : Sprite.Texture;

    /// <summary>In the world: where the picture's lower left corner lies, and its two edges from there.</summary>
    private (Vector3 Corner, Vector3 Right, Vector3 Up) InWorld()
    {
        Sprite sprite = Sprite!;
        // Only zero in both directions means the picture's own size: 64 by 32 pixels at 32 per
        // unit give 2 by 1.
        Vector2 size = Size.X == 0f && Size.Y == 0f ? sprite.Rect.Size / sprite.PixelsPerUnit : Size;
        Matrix4x4 to = Node.LocalToWorld;
        // A flip reverses an edge, not the texture coordinates. The pivot still lands on the
        // node's origin, so the picture mirrors about it.
        Vector3 right = to.MultiplyVector(new(FlipX ? -size.X : size.X, 0, 0)), up = to.MultiplyVector(new(0, FlipY ? -size.Y : size.Y, 0));
        return (to.MultiplyPoint3x4(Vector3.Zero) - right * sprite.Pivot.X - up * sprite.Pivot.Y, right, up);
    }

    public override Bounds Bounds
    {
        get
        {
            if (Sprite == null) return new(Node.Position, Vector3.Zero);
            var (corner, right, up) = InWorld();
            // The larger of an edge and its opposite is its absolute value: edges (3, 0, 4) and
            // (0, 2, 0) give the size (3, 2, 4).
            return new(corner + (right + up) * 0.5f, Vector3.Max(right, -right) + Vector3.Max(up, -up));
        }
    }

    internal void AddTo(SpriteBatch batch)
    {
        var (corner, right, up) = InWorld();
        if (Sprite!.Geometry is var (points, triangles))
        {
            // Each triangle is a quad whose last two corners are one.
            for (int first = 0; first < triangles.Length; first += 3)
            {
                Span<SpriteCorner> quad = batch.Add();
                for (int i = 0; i < 4; i++)
                {
                    Vector2 at = points[triangles[first + Math.Min(i, 2)]];
                    quad[i] = new(corner + right * at.X + up * at.Y, tint, Sprite.UvAt(at));
                }
            }
            return;
        }
        Vector4 uv = Sprite.OuterUv;
        Span<SpriteCorner> corners = batch.Add();
        corners[0] = new(corner, tint, new(uv.X, uv.Y));
        corners[1] = new(corner + up, tint, new(uv.X, uv.W));
        corners[2] = new(corner + up + right, tint, new(uv.Z, uv.W));
        corners[3] = new(corner + right, tint, new(uv.Z, uv.Y));
    }

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        // Also covers a missing sprite, which AddTo cannot take.
        if (Texture == null) return false;
        Alone.Begin(null, null);
        AddTo(Alone);
        (call.Sprites, call.Matrix, call.MainTexture) = (Alone, Matrix4x4.Identity, Texture);
        return true;
    }
}
