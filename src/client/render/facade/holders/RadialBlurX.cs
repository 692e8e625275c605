using OrxPostProcess;

namespace PostProcessingX;

/// <summary>Holds the settings of <see cref="RadialBlur3"/>, and can keep its centre on an object.</summary>
[Serializable]
public sealed class RadialBlurX() : PostProcessXBase<RadialBlur3>(EImageEffectType.RadialBlurX)
{
    private static readonly Vector3 Nowhere = new(0, 1000, 0);

    public float Strength = 0.1f;
    public Vector2 Center = new(0.5f, 0.5f);
    public bool Vignette;
    public float Sharpness = 0.4f;
    public float Darkness = 0.7f;

    /// <summary>The centre is placed anew whenever this node has moved.</summary>
    public SceneNode? CenterTransform;

    private Vector3 lastPosition = Nowhere;

    protected override void SetParams(EffectValues values)
    {
        Strength = values.Get(0, Strength);
        Center = values.Get(1, Center);
        Vignette = values.Get(2, Vignette);
        Sharpness = values.Get(3, Sharpness);
        Darkness = values.Get(4, Darkness);
        CenterTransform = values.Optional(5, CenterTransform);
        if (values.Count > 5)
            lastPosition = Nowhere;
    }

    protected override void Animate()
    {
        if (m_TargetCam == null || CenterTransform == null || CenterTransform.Position == lastPosition)
            return;
        lastPosition = CenterTransform.Position;
        Center = (Vector2)m_TargetCam.WorldToViewportPoint(lastPosition);
    }

    protected override void Write(RadialBlur3 settings)
    {
        settings.Strength.Override(Strength);
        settings.Center.Override(Center);
        settings.Vignette.Override(Vignette);
        settings.Sharpness.Override(Sharpness);
        settings.Darkness.Override(Darkness);
    }
}
