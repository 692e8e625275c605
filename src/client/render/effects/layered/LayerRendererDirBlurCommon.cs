namespace OrxPostProcess;

/// <summary>
/// The base of the directional and radial layered blurs. A layer may first blur across the direction, and then runs
/// passes along it, each nearly four times as long as the one before.
/// </summary>
internal abstract class LayerRendererDirBlurCommon(string sample, string blurTexNameBase)
    : LayerRenderer(sample, blurTexNameBase, s_DirLayerDefs, 2, 2)
{
    private static readonly LayerDef[] s_DirLayerDefs =
    [
        new(0, 0, 0, 0, 1, 1, 1, 0, 3),
        new(1, 3, 3, 3, 1, 1, 1, 3, 9),
        new(5, 20.71f, 80.37f, 304, 1, 3.8f, 14.24f, 80, 92, r1ToNextLayer: true),
        new(84.37f, 308, 1157.32f, 1157.32f, 7.12f, 27.04f, 27.04f, 1157, 1200, r1ToNextLayer: true),
    ];

    /// <summary>The same for the cross pass.</summary>
    private static readonly LayerDef[] s_DirLayerDefsA =
    [
        new(0, 0, 0, 0, 1, 1, 1, 0, 1),
        new(1, 1, 1, 1, 1, 1, 1, 1, 3),
        new(3, 3, 3, 7, 1, 1, 1, 3, 7, r1ToNextLayer: true),
        new(7, 7, 24.5f, 24.5f, 1, 1, 1, 7, 13, r1ToNextLayer: true),
    ];

    /// <summary>The pass plans, by layer and then by kind.</summary>
    private static readonly LPI[][] s_DirLayerInfos =
    [
        [],
        [new(false, [0])],
        [new(false, [2]), new(false, [2, 3]), new(true, [5, 3, 3, 3])],
        [new(false, [2]), new(true, [6, 3, 3]), new(true, [6, 3, 3])],
    ];

    /// <param name="hasOthoPass">The first sub-pass blurs across the direction.</param>
    /// <param name="pass">The material's pass for each sub-pass.</param>
    private readonly record struct LPI(bool hasOthoPass, int[] pass);

    protected override int GetLayerPassCount(LayerInfo info) => Plan(info).pass.Length;

    protected override int GetBlurMtrPass(LayerInfo info, int subPass) => Plan(info).pass[subPass];

    protected override Weights? UpdateBlurAndWeights(LayerInfo info, int subPass, Weights last)
    {
        if (subPass == Combine)
            return null;
        LayerDef row = m_LayerDefs[info.Layer];
        LayerDef cross = s_DirLayerDefsA[info.Layer];
        float max = row.GetMax(info.Kind);
        var (blurMin, blurMax, blurR) = (NeedOthoLayer(info) ? subPass : subPass + 1) switch
        {
            0 => (max * cross.min / cross.GetMax(info.Kind), max, cross.GetBlurR(info.Kind)),
            1 => (row.min, row.max, row.blurR),
            2 => (row.max, row.max1, row.blurR1),
            _ => (row.max1, max, row.GetBlurR(info.Kind)),
        };
        return last with { BlurMin = blurMin, BlurMax = blurMax, BlurR = blurR };
    }

    private static bool NeedOthoLayer(LayerInfo info) => Plan(info).hasOthoPass;

    private static LPI Plan(LayerInfo info) => s_DirLayerInfos[info.Layer][info.Kind];
}
