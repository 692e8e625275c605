/// <summary>Gives one renderer the lightmap placement of another whenever it is enabled.</summary>
public class CopyRendererLightMap : ScriptComponent
{
    public Renderer? m_SourceRenderer;
    public Renderer? m_TargetRenderer;

    protected override void WhenEnabled() => Copy(m_SourceRenderer, m_TargetRenderer);

    internal static void Copy(Renderer? source, Renderer? target)
    {
        if (source == null || target == null)
            return;
        target.LightmapIndex = source.LightmapIndex;
        target.LightmapScaleOffset = source.LightmapScaleOffset;
    }
}
