/*
 * Writes the lids' colour, edge softness and opening to the shared uber material, and issues no
 * draw itself.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Covers the screen with two eyelids.</summary>
public sealed class OpenEye : CompositeEffect
{
    private static readonly int ColorId = Shader.PropertyToId("_OpenEyeColor");
    private static readonly int ParamId = Shader.PropertyToId("_OpenEyeParam");

    public readonly ClampedFloatParameter strength = new(0f, 0f, 1f);
    public readonly ColorParameter borderColor = new(Color.Black);

    /// <summary>The softness of the lids' edges.</summary>
    public readonly ClampedFloatParameter fadeDistance = new(0.5f, 0.01f, 1f);
    public readonly ClampedFloatParameter openPercent = new(1f, 0f, 1f);

    /// <summary>
    /// Both the activity check and the colour's alpha use this product, so a transparent border
    /// colour switches the effect off even at full strength.
    /// </summary>
    private float Opacity => strength * borderColor.Value.A;

    public override bool IsActive() => Opacity > 0.01f;

    private protected override void SetUp(SceneMaterial uber, TargetDescriptor frame)
    {
        uber.EnableKeyword("_OPEN_EYE");
        uber.SetColor(ColorId, borderColor.Value.WithAlpha(Opacity));
        // The softness is sent as its reciprocal: 0.5 becomes 2, and the lower limit of 0.01
        // becomes 100.
        uber.SetVector(ParamId, new(1f / MathF.Max(0.01f, fadeDistance), openPercent, 0, 0));
    }
}
