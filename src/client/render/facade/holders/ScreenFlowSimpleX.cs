using OrxPostProcess;
using QualityX;

namespace PostProcessingX;

/// <summary>Holds the settings of <see cref="ScreenFlowSimple3"/>.</summary>
[Serializable]
public sealed class ScreenFlowSimpleX() : PostProcessXBase<ScreenFlowSimple3>(EImageEffectType.ScreenFlowSimpleX)
{
    public string FlowTexName = "";
    public Vector4 Parameters = new(0, 0, 0, 1);

    private readonly NamedTexture flowTexture = new();

    public override bool InvalidOnQualityX() => !QualitySettingX.Instance.IsHighOrBetter;

    /// <summary>Texture name and parameter vector. Any other number of values is ignored.</summary>
    protected override void SetParams(EffectValues values)
    {
        if (values.Count != 2)
            return;
        FlowTexName = values.Get(0, FlowTexName);
        flowTexture.RetryIfMissing();
        Parameters = values.Get(1, Parameters);
    }

    protected override void Write(ScreenFlowSimple3 settings)
    {
        settings.FlowTex.Override(flowTexture.Get(FlowTexName));
        settings.Vector4Parameter.Override(Parameters);
    }
}
