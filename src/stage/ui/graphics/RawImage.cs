/*
 * Draws one quad over the pixel-adjusted rectangle, and UvRect chooses the part of the texture
 * that is stretched over it. Without a texture, the base class builds the mesh instead.
 */
namespace Stage.UI;

/// <summary>Shows a texture, or a part of it.</summary>
public class RawImage : MaskableGraphic
{
    private Texture? texture;
    private Rect uvRect = new(0, 0, 1, 1);

    public virtual Texture? Texture
    {
        get => texture;
        set
        {
            if (ReferenceEquals(texture, value))
                return;
            texture = value;
            // The mesh depends on whether there is a texture, and the material on which one it is.
            SetVerticesDirty();
            SetMaterialDirty();
        }
    }

    /// <summary>The part of the texture to show, in normalized coordinates.</summary>
    public Rect UvRect
    {
        get => uvRect;
        set => SetMeshField(ref uvRect, value);
    }

    public override Texture? MainTexture => texture;

    public override void SetNativeSize()
    {
        if (texture == null)
            return;
        // Joined anchors make SizeDelta the size itself. A texture 256 wide with a UvRect width of
        // 0.5 gives 128.
        RectNode!.AnchorMax = RectNode.AnchorMin;
        RectNode.SizeDelta = new(
            MathF.Round(texture.Width * uvRect.Width),
            MathF.Round(texture.Height * uvRect.Height)
        );
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (texture == null)
        {
            base.OnPopulateMesh(mesh);
            return;
        }
        Rect rect = GetPixelAdjustedRect();
        mesh.AddQuad(rect.Min, rect.Max, Color, uvRect.Min, uvRect.Max);
    }
}
