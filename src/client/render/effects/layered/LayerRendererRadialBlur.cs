/*
 * Sends the centre and the edge of the sharp zone to the shader as one vector, then renders the
 * pyramid with the inherited pass plan, shifted to this shader's own pass numbers.
 */
namespace OrxPostProcess;

/// <summary>The layered blur away from a centre, around which a zone stays sharp.</summary>
internal sealed class LayerRendererRadialBlur() : LayerRendererDirBlurCommon("Radial Blur", "_RadialBlurTex")
{
    /// <summary>The passes are numbered like those of the directional blur, plus this.</summary>
    private const int CirclePasses = 10;
    private const int FinalPass = 19;

    /// <summary>The shader takes screen positions multiplied by this.</summary>
    private const float PositionScale = 128f;

    private static readonly int CenterInfo = Shader.PropertyToId("_CenterInfo");

    protected override bool CanCombineReuseRT => false;

    protected override int CombineMtrPass => 18;

    protected override SceneMaterial? MaterialIn(OrxPostProcessDataLibrary library) => library.radialBlur;

    /// <summary>
    /// Shifts the planned number, so that 5 in the shared plan becomes 15 here.
    /// </summary>
    protected override int GetBlurMtrPass(LayerInfo info, int subPass) =>
        base.GetBlurMtrPass(info, subPass) + CirclePasses;

    protected override Weights? UpdateBlurAndWeights(LayerInfo info, int subPass, Weights last)
    {
        if (subPass != Combine)
            return base.UpdateBlurAndWeights(info, subPass, last);
        // The next row is read as well, so a combine needs a layer below the last one. Its range
        // ends halfway between blendMax and the next row's min, but never below that min.
        LayerDef row = m_LayerDefs[info.Layer];
        float nextMin = m_LayerDefs[info.Layer + 1].min;
        return last with
        {
            BlurMin = row.GetMax(info.Kind),
            BlurMax = MathF.Max(nextMin, (row.blendMax + nextMin) * 0.5f),
            BlurR = 1f,
        };
    }

    protected override void Draw(Job job, Blurs settings)
    {
        Vector2 center = settings.radialBlurCenterPos.Value * PositionScale;
        // A distance times the third component, plus the fourth, gives 0 at the clear radius and 1
        // one transition radius further out. With radii 0.2 and 0.5 the slope is 2: 0.2 * 2 - 0.4
        // = 0, and 0.7 * 2 - 0.4 = 1. The floor of 0.1 avoids a division by zero.
        float slope = 1f / MathF.Max(0.1f, settings.radialBlurTransitionRadius);
        job.Cmd.SetGlobalVector(
            CenterInfo,
            new(center.X, center.Y, slope / PositionScale, -settings.radialBlurClearRadius * slope)
        );
        float zoom = settings.radialBlurTransitionRadius * settings.radialBlurOffsetPercent * settings.strength;
        RenderPyramid(job, FinalPass, zoom);
    }
}
