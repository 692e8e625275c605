using Stage.Graphics;

/// <summary>
/// A developer's tool that copies colour grading from a volume of the older kind into the profile of a new one.
/// </summary>
public class SynchronousData : ScriptComponent
{
    public LegacyVolume? oldVolume;
    public Volume? newVolume;

    public void SynchronousDataFunc()
    {
        VolumeProfile? profile = newVolume == null ? null : newVolume.Profile;
        if (profile == null || oldVolume == null || oldVolume.ColorGrading is not { } old)
            return;
        if (profile.TryGet(out ColorCurves? curves))
        {
            Copy(old.Red, curves.Red);
            Copy(old.Green, curves.Green);
            Copy(old.Blue, curves.Blue);
        }
        if (!profile.TryGet(out LiftGammaGain? wheels))
            return;
        Copy(old.Lift, wheels.Lift, 1.3333333f);
        Copy(old.Gamma, wheels.Gamma, 1f);
        Copy(old.Gain, wheels.Gain, 1f);
    }

    /// <summary>Scales a linear colour and encodes it; w stays.</summary>
    public static Vector4 AdjustLiftGammaGain(Vector4 v, float mul) =>
        new Color(v.X * mul, v.Y * mul, v.Z * mul).Gamma.WithAlpha(v.W);

    private static void Copy(AnimationCurve? old, CurveParameter curve)
    {
        curve.Value = old is null ? null : new(old.Keys);
        curve.IsOverridden = old is not null;
    }

    private static void Copy(LegacyVolume.Wheel? old, Vector4Parameter wheel, float mul)
    {
        wheel.Value = AdjustLiftGammaGain((old ?? new()).Value, mul);
        wheel.IsOverridden = old is not null;
    }
}
