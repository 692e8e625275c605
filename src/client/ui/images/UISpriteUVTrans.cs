using Stage.UI;

/// <summary>
/// Maps a sprite's texture onto a reference rectangle, and shows the part that this graphic overlaps.
/// </summary>
public class UISpriteUVTrans : MaskableGraphic
{
    private Rect m_LastRefRect;

    public Sprite? SourceImage { get; set; }

    /// <summary>
    /// The UV scale (x, y) and offset (z, w). It is computed automatically if there is a reference rectangle.
    /// </summary>
    public Vector4 UVTransform { get; set; } = new(1f, 1f, 0f, 0f);
    public RectNode? TestReference { get; set; }

    public Vector2 UVScale => new(UVTransform.X, UVTransform.Y);
    public Vector2 UVOffset => new(UVTransform.Z, UVTransform.W);
    public override Texture? MainTexture => SourceImage != null ? SourceImage.Texture : base.MainTexture;

    private Rect ReferenceRect =>
        new(TestReference!.Rect.Position + TestReference.AnchoredPosition, TestReference.Rect.Size);

    protected override void EachFrame()
    {
        if (TestReference != null && ReferenceRect != m_LastRefRect)
            SetAllDirty();
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        base.OnPopulateMesh(mesh);
        if (TestReference == null)
            return;
        Rect around = m_LastRefRect = ReferenceRect;
        Rect own = RectNode!.Rect;
        Vector2 size = new(MathF.Max(0.1f, around.Width), MathF.Max(0.1f, around.Height));
        Vector2 place = own.Position + RectNode.AnchoredPosition - around.Position;
        UVTransform = new(own.Width / size.X, own.Height / size.Y, place.X / size.X, place.Y / size.Y);
        foreach (ref var vertex in mesh.Vertices)
            vertex.Uv0 = new(
                vertex.Uv0.X * UVTransform.X + UVTransform.Z,
                vertex.Uv0.Y * UVTransform.Y + UVTransform.W,
                0f,
                0f
            );
    }
}
