using Stage.Graphics;

namespace Stage;

/// <summary>Draws a sprite in the scene, facing -z.</summary>
public sealed class SpriteRenderer : Renderer
{
    private Mesh? mesh;
    private (Sprite? Sprite, Color32 Color, bool FlipX, bool FlipY, Vector2 Size) drawn;

    public Sprite? Sprite { get; set; }
    public Color Color { get; set; } = Color.White;
    public bool FlipX { get; set; }
    public bool FlipY { get; set; }
    /// <summary>Stretches the picture to this size in units; zero: its own.</summary>
    public Vector2 Size { get; set; }

    protected override void WhenCreated()
    {
        if (SharedMaterials.Length == 0) SharedMaterial = StageHost.Current.Graphics.BuiltIn.Sprite;
    }

    private Rect Area
    {
        get
        {
            Rect area = Sprite!.Area;
            if (Size != Vector2.Zero) area = new(-Sprite.Pivot * Size, Size);
            if (FlipX) area = new(-area.XMax, area.Y, area.Width, area.Height);
            return FlipY ? new(area.X, -area.YMax, area.Width, area.Height) : area;
        }
    }

    public override Bounds Bounds
    {
        get
        {
            if (Sprite == null) return new(Node.Position, Vector3.Zero);
            Rect area = Area;
            return new Bounds(area.Center, area.Size).Transformed(Node.LocalToWorld);
        }
    }

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        if (Sprite == null || Sprite.Texture == null) return false;
        var now = (Sprite, (Color32)Color, FlipX, FlipY, Size);
        if (mesh == null || now != drawn) { Build(); drawn = now; }
        (call.Mesh, call.Matrix, call.MainTexture) = (mesh, Node.LocalToWorld, Sprite.Texture);
        return true;
    }

    private void Build()
    {
        if (mesh == null) mesh = new Mesh { Name = "Sprite" };
        Rect area = Area;
        Vector4 uv = Sprite!.OuterUv;
        if (FlipX) (uv.X, uv.Z) = (uv.Z, uv.X);
        if (FlipY) (uv.Y, uv.W) = (uv.W, uv.Y);
        Color32 color = Color;
        mesh.Vertices = [area.Min, new(area.X, area.YMax, 0), area.Max, new(area.XMax, area.Y, 0)];
        mesh.Uv = [new(uv.X, uv.Y, 0, 0), new(uv.X, uv.W, 0, 0), new(uv.Z, uv.W, 0, 0), new(uv.Z, uv.Y, 0, 0)];
        mesh.Colors = [color, color, color, color];
        mesh.Triangles = [0, 1, 2, 0, 2, 3];
    }

    internal override void Released() { if (mesh != null) DestroyNow(mesh); }
}
