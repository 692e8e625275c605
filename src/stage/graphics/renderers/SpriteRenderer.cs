using Stage.Graphics;

namespace Stage;

/// <summary>
/// Draws a sprite in the scene, facing -z. Consecutive sprites with the same material and texture are batched into one
/// draw call.
/// </summary>
public sealed class SpriteRenderer : Renderer
{
    // The cached world-space vertices and bounds.
    private DynamicVertex[] corners = [];
    private Bounds bounds;
    private (int Matrix, int Sprite, int Width, int Height) built;

    public Sprite? Sprite
    {
        get;
        set => Change(ref field, value);
    }
    public Color Color
    {
        get;
        set => Change(ref field, value);
    } = Color.White;
    public bool FlipX
    {
        get;
        set => Change(ref field, value);
    }
    public bool FlipY
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Stretches the sprite to this size in world units. Zero keeps its own size.</summary>
    public Vector2 Size
    {
        get;
        set => Change(ref field, value);
    }

    public override Bounds Bounds => UpdateVertices() == null ? new(Node.Position, Vector3.Zero) : bounds;

    protected override void WhenCreated()
    {
        if (SharedMaterials.Length == 0)
            SharedMaterial = StageHost.Current.Graphics.BuiltIn.Sprite;
    }

    internal void AppendTo(DynamicGeometry geometry) => corners.CopyTo(geometry.AddQuads(corners.Length / 4));

    /// <summary>Updates the cached vertices and returns the texture, or null if there is nothing to draw.</summary>
    internal Texture? UpdateVertices()
    {
        Sprite? sprite = Sprite;
        if (sprite == null || sprite.Texture == null)
            return null;
        var now = (Node.FreshMatrixVersion(), sprite.Version, sprite.Texture.Width, sprite.Texture.Height);
        if (now != built)
            Build(sprite);
        built = now;
        return sprite.Texture;
    }

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        call.Geometry = StageHost.Current.Graphics.ScratchGeometry;
        call.Matrix = Matrix4x4.Identity;
        call.MainTexture = UpdateVertices();
        call.Geometry.Clear();
        AppendTo(call.Geometry);
        return call.MainTexture != null;
    }

    private void Change<T>(ref T setting, T value) => (setting, built) = (value, default);

    private void Build(Sprite sprite)
    {
        Vector2 size = Size == Vector2.Zero ? sprite.Rect.Size / sprite.PixelsPerUnit : Size;
        Matrix4x4 to = Node.LocalToWorld;
        Vector3 right = to.MultiplyVector(new(FlipX ? -size.X : size.X, 0, 0));
        Vector3 up = to.MultiplyVector(new(0, FlipY ? -size.Y : size.Y, 0));
        Vector3 origin = to.MultiplyPoint3x4(Vector3.Zero) - right * sprite.Pivot.X - up * sprite.Pivot.Y;
        bounds = new(origin + (right + up) * 0.5f, Vector3.Max(right, -right) + Vector3.Max(up, -up));

        Vector2[] shape = sprite.Quads;
        Color32 tint = Color;
        Array.Resize(ref corners, shape.Length);
        for (int i = 0; i < shape.Length; i++)
            corners[i] = new(origin + right * shape[i].X + up * shape[i].Y, tint, sprite.UvAt(shape[i]));
    }
}
