using OrxPostProcess;

namespace PostProcessingX;

/// <summary>
/// Fades <see cref="ScreenFlow3"/> in, holds it, and fades it out. It then stays applied, at intensity 0.
/// </summary>
[Serializable]
public sealed class ScreenFlowX() : PostProcessXBase<ScreenFlow3>(EImageEffectType.ScreenFlowX)
{
    public Texture2D? EdgeTex1;
    public float EdgeTex1Speed;
    public Texture2D? EdgeTex2;
    public float EdgeTex2Speed;
    public float FieldSize;
    public float FieldEdgeBight;
    public Color FieldEdgeColor;
    public Color BottomColor;
    public Color TopColor;

    /// <summary>The seconds of the fade-in (x), the hold (y) and the fade-out (z).</summary>
    public Vector3 PhaseTimes;

    private Vector3 timesLeft;
    private float fadeIntensity;

    public override void Disable()
    {
        base.Disable();
        timesLeft = Vector3.Zero;
    }

    /// <summary>
    /// Phase times, the two texture speeds, bottom, top and edge colour, field size, edge brightness, the two textures.
    /// </summary>
    protected override void SetParams(EffectValues values)
    {
        if (values.Count == 0)
        {
            timesLeft = Vector3.Zero;
            return;
        }
        timesLeft = PhaseTimes = values.Get(0, PhaseTimes);
        fadeIntensity = PhaseTimes.X > 0f ? 0f : 1f;
        EdgeTex1Speed = values.Get(1, EdgeTex1Speed);
        EdgeTex2Speed = values.Get(2, EdgeTex2Speed);
        BottomColor = values.Get(3, BottomColor);
        TopColor = values.Get(4, TopColor);
        FieldEdgeColor = values.Get(5, FieldEdgeColor);
        FieldSize = values.Get(6, FieldSize);
        FieldEdgeBight = values.Get(7, FieldEdgeBight);
        EdgeTex1 = values.Optional(8, EdgeTex1);
        EdgeTex2 = values.Optional(9, EdgeTex2);
    }

    protected override void Animate()
    {
        if (timesLeft.X > 0f)
        {
            timesLeft.X -= Time.Delta;
            fadeIntensity = MathF.Min(1f - timesLeft.X / PhaseTimes.X, 1f);
        }
        else if (timesLeft.Y > 0f)
            timesLeft.Y -= Time.Delta;
        else if (timesLeft.Z > 0f)
        {
            timesLeft.Z -= Time.Delta;
            fadeIntensity = MathF.Max(timesLeft.Z / PhaseTimes.Z, 0f);
        }
    }

    protected override void Write(ScreenFlow3 settings)
    {
        settings.FadeIntensity.Override(fadeIntensity);
        settings.EdgeTex1.Override(EdgeTex1);
        settings.EdgeTex1Speed.Override(EdgeTex1Speed);
        settings.EdgeTex2.Override(EdgeTex2);
        settings.EdgeTex2Speed.Override(EdgeTex2Speed);
        settings.FieldSize.Override(FieldSize);
        settings.FieldEdgeBight.Override(FieldEdgeBight);
        settings.FieldEdgeColor.Override(FieldEdgeColor);
        settings.BottomColor.Override(BottomColor);
        settings.TopColor.Override(TopColor);
    }
}
