/// <summary>
/// Brightens the particles of its object by the first value of their first custom data stream, so that effects which
/// share a material can glow differently.
/// </summary>
public class ParticleHDR : ScriptComponent
{
    private static readonly int LightFactor = Shader.PropertyToId("_LightFactor");

    private ParticleSystem? _sys;
    private ParticleRenderer? _R;

    /// <summary>Applies the value again after it was changed.</summary>
    public void SetValue()
    {
        _sys = GetComponent<ParticleSystem>();
        _R = GetComponent<ParticleRenderer>();
        setMatsExtendsValue();
    }

    protected override void WhenCreated() => SetValue();

    private void setMatsExtendsValue()
    {
        if (_sys == null || _R == null)
            return;
        ParticleCustomData data = _sys.CustomData;
        PropertyBlock block = new();
        using (new BlockEdit(_R, block))
            block.SetFloat(LightFactor, data.Enabled ? data.GetVector(ParticleStream.Custom1, 0).Constant : 1f);
    }
}
