/*
 * Selects the layer renderer in Blurs; without one, Blurs.Render returns false.
 */
namespace OrxPostProcess;

public enum BlurType
{
    Blur = 1,
    DirectionalBlur = 2,
    RadialBlur = 3,
}
