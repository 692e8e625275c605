using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Scrolls one texture over the frame.</summary>
public sealed class ScreenFlowSimple3()
    : ScreenEffect(Kind.Overlay, "Screen Flow Simple", "Hidden/Effects/ScreenFlowSimple")
{
    public readonly TextureParameter FlowTex = new(null);

    /// <summary>The speed in screens per second (x and y), and the opacity (z).</summary>
    public readonly Vector4Parameter Vector4Parameter = new(new(0, 0, 0, 1));

    public override bool IsActive() => FlowTex.Value != null && Vector4Parameter.Value.Z > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetVector("_ParamsVec", Vector4Parameter);
        param.cmd.Blit(FlowTex.Value, default, material);
    }
}
