/*
 * Turns the blur angle into a direction and its perpendicular for the shader, then leaves the
 * passes to the inherited plan and pyramid.
 */
namespace OrxPostProcess;

/// <summary>The layered blur along one direction of the screen.</summary>
internal sealed class LayerRendererDirectionalBlur() : LayerRendererDirBlurCommon("Directional Blur", "_DirBlurTex")
{
    private const int FinalPass = 9;

    protected override bool CanCombineReuseRT => true;

    protected override int CombineMtrPass => 8;

    protected override SceneMaterial? MaterialIn(OrxPostProcessDataLibrary library) => library.directionalBlur;

    protected override bool CheckNeedCombine(int layer) => layer % 2 == 0;

    protected override void Draw(Job job, Blurs settings)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(settings.blurDirectionAngle));
        // The first pair is the direction and the second is that direction turned by 90 degrees:
        // an angle of 0 gives (1, 0, 0, 1).
        job.Cmd.SetGlobalVector(SeparableBlur.Direction, new(cos, sin, -sin, cos));
        RenderPyramid(job, FinalPass);
    }
}
