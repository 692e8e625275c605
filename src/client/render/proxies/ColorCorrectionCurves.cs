/*
 * Holds colour settings that never reach the screen. The class overrides neither GetSettings nor
 * Write, so the base class gets null settings on enabling, in each frame and on disabling, and
 * returns before it switches or writes an effect.
 */
namespace StageStandardAssets.ImageEffects;

/// <summary>
/// Scripts and templates may still set these fields, but they have no effect. Colour is graded by the volume's
/// <see cref="Stage.Graphics.ColorCurves"/>.
/// </summary>
public class ColorCorrectionCurves : PostProcessProxyBase
{
    public enum ColorCorrectionMode
    {
        Simple = 0,
        Advanced = 1,
    }

    public AnimationCurve redChannel = Identity();
    public AnimationCurve greenChannel = Identity();
    public AnimationCurve blueChannel = Identity();
    public bool useDepthCorrection;
    public AnimationCurve zCurve = Identity();
    public AnimationCurve depthRedChannel = Identity();
    public AnimationCurve depthGreenChannel = Identity();
    public AnimationCurve depthBlueChannel = Identity();
    public float saturation = 1f;
    public bool selectiveCc;
    public Color selectiveFromColor = Color.White;
    public Color selectiveToColor = Color.White;
    public ColorCorrectionMode mode;
    public bool updateTextures;
    public string colorCorrectionCurvesShaderName = "ColorCorrectionCurves";
    public string simpleColorCorrectionCurvesShaderName = "ColorCorrectionCurvesSimple";
    public string colorCorrectionSelectiveShaderName = "ColorCorrectionSelective";

    /// <summary>
    /// The duration is ignored: a call only logs an error and changes no field.
    /// </summary>
    public void GlideColor(float duration) => DebugLog.Error("Deplicated!");

    /// <summary>
    /// A straight line from (0, 0) to (1, 1) leaves a channel as it is: 0.5 maps to 0.5.
    /// </summary>
    private static AnimationCurve Identity() => AnimationCurve.Linear(0f, 0f, 1f, 1f);
}
