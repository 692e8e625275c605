using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Draws the whole screen anew with any material. Its shader finds the frame so far as "_CameraOpaqueTexture", and the
/// colour with the progress as the vertex colour.
/// </summary>
public sealed class PostScreenRender() : ScreenEffect(Kind.Filter, "Post Screen Render")
{
    private static readonly int OpaqueTexture = Shader.PropertyToId("_CameraOpaqueTexture");
    private static readonly int NoOpaqueTexture = Shader.PropertyToId("_GlobalNoOpaqueTex");

    public readonly MaterialParameter m_Material = new(null);

    /// <summary>
    /// Crops the texture coordinates along the screen's shorter side, so that a square texture stays square.
    /// </summary>
    public readonly BoolParameter m_SquareUV = new(false);
    public readonly ColorParameter m_Color = new(Color.White);
    public readonly ClampedFloatParameter m_Progress = new(0f, 0f, 1f);

    private Mesh? m_FullscreenMesh;
    private (Color Color, float Alpha, bool SquareUV) builtWith;

    public override bool IsActive() => m_Color.Value.A > 0f && m_Progress > 0f && m_Material.Value != null;

    /// <summary>Unlike the other effects, this one needs no material library.</summary>
    public override bool Render(RenderParams param, CameraView view) => Render(param, view, m_Material);

    /// <summary>The mesh is rebuilt when the colour, alpha or flag changes, but not when only the size does.</summary>
    public Mesh GetOrCreateMesh(Color color, float alpha, bool squareUV, int width, int height)
    {
        if (m_FullscreenMesh == null)
            m_FullscreenMesh = new()
            {
                Name = "PostScreenRender Quad",
                Vertices = [new(-1, -1, 0), new(-1, 1, 0), new(1, -1, 0), new(1, 1, 0)],
                Triangles = [0, 1, 2, 2, 1, 3],
            };
        else if (builtWith == (color, alpha, squareUV))
            return m_FullscreenMesh;
        builtWith = (color, alpha, squareUV);
        float left = squareUV && width < height ? (height - width) * 0.5f / height : 0f;
        float bottom = squareUV && width >= height ? (width - height) * 0.5f / width : 0f;
        Color32 tint = color.WithAlpha(color.A * alpha);
        m_FullscreenMesh.Colors = [tint, tint, tint, tint];
        m_FullscreenMesh.SetUv(
            0,
            [new(left, bottom), new(left, 1 - bottom), new(1 - left, bottom), new(1 - left, 1 - bottom)]
        );
        return m_FullscreenMesh;
    }

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        Mesh quad = GetOrCreateMesh(
            m_Color,
            Maths.Clamp01(m_Progress),
            m_SquareUV,
            param.descriptor.Width,
            param.descriptor.Height
        );
        param.cmd.SetRenderTarget(param.dst);
        param.cmd.SetGlobalTexture(OpaqueTexture, param.src);
        param.cmd.SetGlobalFloat(NoOpaqueTexture, 0f);
        param.cmd.DrawMesh(quad, Matrix4x4.Identity, material);
    }
}
