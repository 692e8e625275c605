using Stage.Graphics;
using Stage.UI;

namespace VQ.UI;

/// <summary>Draws all sprites of one asset for an <see cref="InlineManager"/>, in a single draw call.</summary>
public class SpriteGraphic : MaskableGraphic
{
    private const string _defaultShader = "Hidden/UI/Emoji";

    private SceneMaterial? _defaultMater;
    private MeshInfo? _meshInfo;

    public SpriteAsset? m_spriteAsset;

    /// <summary>The quads to draw. Setting null empties the current object but keeps it for reuse.</summary>
    [NotAuthored]
    public MeshInfo? MeshInfo
    {
        get => _meshInfo;
        set
        {
            if (value is null)
                _meshInfo?.Clear();
            else
                _meshInfo = value;
            SetAllDirty();
        }
    }

    public override Texture? MainTexture =>
        m_spriteAsset != null && m_spriteAsset.TexSource != null ? m_spriteAsset.TexSource : Texture2D.White;

    /// <summary>The graphic's own material, created on first use. It cannot be replaced.</summary>
    public override SceneMaterial? Material
    {
        get => _defaultMater != null ? _defaultMater : _defaultMater = CreateMaterial();
        set { }
    }

    // The sprites can be inside a mask although the manager's rectangle is outside it.
    protected override bool RebuildsWhileCulled => true;

    private SceneMaterial? CreateMaterial()
    {
        Shader? shader = Shader.Find(_defaultShader);
        if (shader == null)
            return null;
        SceneMaterial material = new(shader);
        if (m_spriteAsset == null)
            return material;
        material.SetInt("_CellWidth", m_spriteAsset.Width);
        material.SetInt("_RowAmount", m_spriteAsset.RowAmount);
        material.SetKeyword("EMOJI_ANIMATION", !m_spriteAsset.IsStatic);
        return material;
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (_meshInfo is not { listsInitalized: true } quads)
            return;
        Span<UiVertex> corners = stackalloc UiVertex[4];
        for (int i = 0; i < quads.Vertices.Count; i++)
        {
            Vector3 marker = quads.LeftOrRight[i];
            corners[i % 4] = new()
            {
                Position = quads.Vertices[i],
                Color = Color,
                Uv0 = new(quads.UVs[i].X, quads.UVs[i].Y, 0f, 0f),
                Uv1 = new(marker.X, marker.Y, marker.Z, 0f),
                Normal = quads.AmountAndSpeed[i],
            };
            if (i % 4 == 3)
                mesh.AddQuad(corners);
        }
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        Destroy(_defaultMater);
    }
}
