namespace OrxPostProcess;

/// <summary>
/// One row of a blur's layer table. Radii are in pixels of the full frame. A layer blurs with one of three kernel
/// kinds, each wider than the one before.
/// </summary>
/// <param name="min">The radius that the layer has from downsampling alone.</param>
/// <param name="max">The radius that kind 0 reaches; max1 and max2 are those of kinds 1 and 2.</param>
/// <param name="blurR">The kernel scale of kind 0; blurR1 and blurR2 are those of kinds 1 and 2.</param>
/// <param name="blendMin">From this radius up to blendMax, the next layer takes over.</param>
/// <param name="halfSize">The layer is half the size of the one above.</param>
/// <param name="r1ToNextLayer">The layer blurs with kind 1 even if another layer follows.</param>
internal readonly record struct LayerDef(
    float min,
    float max,
    float max1,
    float max2,
    float blurR,
    float blurR1,
    float blurR2,
    float blendMin,
    float blendMax,
    bool halfSize = true,
    bool r1ToNextLayer = false
)
{
    public float GetMax(int kind) =>
        kind <= 0 ? max
        : kind == 1 ? max1
        : max2;

    public float GetBlurR(int kind) =>
        kind <= 0 ? blurR
        : kind == 1 ? blurR1
        : blurR2;
}
