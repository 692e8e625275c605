/// <summary>Restores a renderer's baked lightmap placement when a template is instantiated.</summary>
public class LightmapSetting : ScriptComponent
{
    public Renderer? r;
    public int bakedLightmapIndex;
    public Vector4 bakedLightmapScaleOffset;

    protected override void WhenCreated()
    {
        if (r == null)
            return;
        r.LightmapIndex = bakedLightmapIndex;
        r.LightmapScaleOffset = bakedLightmapScaleOffset;
    }
}
