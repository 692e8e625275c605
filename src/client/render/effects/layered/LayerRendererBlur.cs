/*
 * Prepares the masks of the plain blur and picks its shader passes, while the base class walks the
 * layers. Draw reduces the two mask settings to at most one bound mask and a factor for the
 * radius, then calls RenderPyramid, which calls back the overrides. These depend on m_hasCocTex,
 * so Draw must set it before the pyramid starts.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>The plain layered blur. Up to two masks scale its radius across the screen.</summary>
internal sealed class LayerRendererBlur() : LayerRenderer("Blur", "_BlurTex", s_DefaultLayerDefs, 2, 3)
{
    private const int CombinePass = 6;
    private const int FinalPass = 7;
    private const int MergeMasksPass = 8;

    /// <summary>Each pass has a twin that reads the mask, this many passes later.</summary>
    private const int MaskedPasses = 9;

    private static readonly int MaskTexture = Shader.PropertyToId("_BlurCocTex");
    private static readonly int MaskTiling = Shader.PropertyToId("_BlurCocTex_ST");
    private static readonly int MergedMask = Shader.PropertyToId("_BlurCocTexRT");

    /// <summary>
    /// Each blendMin equals the row's max, and from row 1 on blendMax lies below the next row's
    /// max, so the next layer has taken over before its own kind 0 ends. Row 0's blendMax serves
    /// the final blend with the sharp frame.
    /// </summary>
    private static readonly LayerDef[] s_DefaultLayerDefs =
    [
        new(0, 0, 0, 0, 1, 1, 1, 0, 3),
        new(1, 3, 3, 3, 1, 1, 1, 3, 7),
        new(5, 9, 18.31f, 32.74f, 1, 1, 1, 9, 17),
        new(13, 21, 39.63f, 68.48f, 1, 1, 1, 21, 37),
        new(29, 45, 82.26f, 139.96f, 1, 1, 1, 45, 77),
        new(61, 93, 167.52f, 282.93f, 1, 1, 1, 93, 157),
    ];

    /// <summary>
    /// Set anew by each Draw and read by the overrides until the final pass.
    /// </summary>
    private bool m_hasCocTex;

    private readonly record struct Mask(Texture Texture, Vector4 Tiling, float Strength)
    {
        /// <summary>How many of the mask's texels the screen shows.</summary>
        public Vector2 Detail => new(MathF.Abs(Tiling.X) * Texture.Width, MathF.Abs(Tiling.Y) * Texture.Height);
    }

    private int PassOffset => m_hasCocTex ? MaskedPasses : 0;

    /// <summary>
    /// A masked combine reads the layer as its source, so it writes to another target.
    /// </summary>
    protected override bool CanCombineReuseRT => !m_hasCocTex;

    protected override int CombineMtrPass => CombinePass + PassOffset;

    protected override SceneMaterial? MaterialIn(OrxPostProcessDataLibrary library) => library.blur;

    /// <summary>
    /// Without a mask, an odd layer gives way to the next one's result. With a radius of 60, layer
    /// 3 is combined into layer 2, and that result replaces layer 1.
    /// </summary>
    protected override bool CheckNeedCombine(int layer) => m_hasCocTex || layer % 2 == 0;

    /// <summary>Kind 0 is pass 0. Kinds 1 and 2 have a horizontal and a vertical pass each.</summary>
    protected override int GetBlurMtrPass(LayerInfo info, int subPass) => info.Kind * 2 + subPass + PassOffset;

    protected override void Draw(Job job, Blurs settings)
    {
        TargetDescriptor frame = job.Param.descriptor;
        Mask? first = MaskOf(
            settings.blurStrengthMap1,
            settings.blurStrengthMap1Strength,
            settings.blurStrengthMap1ScaleOffset,
            settings.blurStrengthMap1KeepAspect,
            frame
        );
        Mask? second = MaskOf(
            settings.blurStrengthMap2,
            settings.blurStrengthMap2Strength,
            settings.blurStrengthMap2ScaleOffset,
            settings.blurStrengthMap2KeepAspect,
            frame
        );
        m_hasCocTex = first is not null || second is not null;
        float scale = 1f;
        if (first is { } one && second is { } other)
            scale = Merge(job, one, other);
        else if ((first ?? second) is { } only)
        {
            BindMask(job.Cmd, only.Texture, only.Tiling);
            scale = only.Strength;
        }
        RenderPyramid(job with { Radius = job.Radius * scale }, FinalPass + PassOffset);
        // The final pass still reads the mask, so the release has to follow the pyramid.
        job.Cmd.ReleaseTemporary(MergedMask);
    }

    private static Mask? MaskOf(
        Texture? texture,
        float strength,
        Vector4 placement,
        bool keepAspect,
        TargetDescriptor frame
    )
    {
        // The negated comparison also rejects NaN. The threshold keeps the sum of strengths that
        // Merge divides by above zero.
        if (texture == null || !(strength > 0.01f))
            return null;
        Vector4 tiling = OrxPostProcessUtil.ScaleOffsetToTillingOffsetFixedAspect(
            placement,
            OrxPostProcessUtil.OriginCenter,
            texture,
            keepAspect,
            frame.Width,
            frame.Height
        );
        return new(texture, tiling, Maths.Clamp01(strength));
    }

    /// <summary>Draws the weighted average of two masks and binds it. Returns the sum of their strengths.</summary>
    private static float Merge(Job job, Mask first, Mask second)
    {
        TargetDescriptor frame = job.Param.descriptor;
        float sum = first.Strength + second.Strength;
        // Takes the finer of the two masks, rounded and kept between 1 and the frame's size: 256
        // texels tiled twice count as 512 and win over 300 tiled once.
        int width = Math.Clamp((int)(MathF.Max(first.Detail.X, second.Detail.X) + 0.5f), 1, frame.Width);
        int height = Math.Clamp((int)(MathF.Max(first.Detail.Y, second.Detail.Y) + 0.5f), 1, frame.Height);
        job.Cmd.GetTemporary(
            MergedMask,
            width,
            height,
            0,
            BlurPyramid.SelectFormat(TextureFormat.R8, TextureFormat.Rg8)
        );

        // As a global value, this tiling would reach every other shader that has none of its own.
        job.Material.SetVector("_MainTex_ST", first.Tiling);
        // The merge pass gets the first mask as its source and the second through the mask
        // property, so that property may point to the merged result only after the draw.
        BindMask(job.Cmd, second.Texture, second.Tiling);
        // The weights add up to 1, and the returned sum restores the strength through the radius.
        // Strengths 0.6 and 0.2 give weights 0.75 and 0.25; where only the first mask is white,
        // 0.75 * 0.8 leaves 0.6 of the radius.
        job.Cmd.SetGlobalVector(BlurPyramid.CoCParams, new(first.Strength / sum, second.Strength / sum, 0, 0));
        job.Cmd.Blit(first.Texture, MergedMask, job.Material, MergeMasksPass);
        // Both tilings are already drawn into the merged mask, so it covers the screen once.
        BindMask(job.Cmd, MergedMask, OrxPostProcessUtil.WholeScreen);
        return sum;
    }

    /// <summary>
    /// Texture and tiling are separate globals and must change together, or a mask would be read
    /// with the previous one's tiling.
    /// </summary>
    private static void BindMask(CommandBuffer cmd, TargetId mask, Vector4 tiling)
    {
        cmd.SetGlobalTexture(MaskTexture, mask);
        cmd.SetGlobalVector(MaskTiling, tiling);
    }
}
