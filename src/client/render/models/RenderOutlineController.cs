using VQ.Manager;
using static RenderCrossFadeController;

/// <summary>Outlines a model by appending one more material to each of its renderers.</summary>
public class RenderOutlineController : ScriptComponent
{
    public const string OBJ_OUTLINE_SHADER = "Outline";
    public const string OUTLINE_COLOR_PROP = "_OutlineColor";
    public const string OUTLINE_WIDTH_PROP = "_OutlineWidth";

    /// <summary>Each renderer's own material instances, without the outline.</summary>
    private Dictionary<Renderer, SceneMaterial?[]>? m_RenderMappingDic;
    private SceneMaterial? m_OutlineMat;
    private bool m_Added;

    private IEnumerable<SceneMaterial?> OwnMaterials => m_RenderMappingDic?.Values.SelectMany(list => list) ?? [];

    /// <summary>The colour and the width of the first call stay for the component's life.</summary>
    public void OpenOutline(Color color, float width)
    {
        if (m_OutlineMat == null)
            Prepare(color, width);
        if (m_OutlineMat == null)
            return;
        if (!m_Added)
            FindRenderers();
        CopyCrossFade(m_OutlineMat);
        Show(true);
    }

    public void CloseOutline() => Show(false);

    protected override void WhenDestroyed()
    {
        // The model may outlive this component, so it keeps its own materials.
        CloseOutline();
        m_RenderMappingDic = null;
        Destroy(m_OutlineMat);
    }

    private void Prepare(Color color, float width)
    {
        Shader? shader = VQ_ResourceManager.LoadAsset<Shader>(OBJ_OUTLINE_SHADER);
        if (shader == null)
            return;
        m_OutlineMat = new(shader);
        if (!m_OutlineMat.HasProperty(OUTLINE_COLOR_PROP) || !m_OutlineMat.HasProperty(OUTLINE_WIDTH_PROP))
            return;
        m_OutlineMat.SetColor(OUTLINE_COLOR_PROP, color);
        m_OutlineMat.SetFloat(OUTLINE_WIDTH_PROP, width);
    }

    /// <summary>The model may be hidden now, and may have been dressed since the outline was last open.</summary>
    private void FindRenderers() =>
        m_RenderMappingDic = Node.ShownComponents<Renderer>()
            .Where(renderer => renderer is SkinnedRenderer or MeshRenderer && renderer.SharedMaterials.Length > 0)
            .ToDictionary(renderer => renderer, renderer => renderer.Materials);

    /// <summary>While the outline is off the renderers, it misses the start and the end of a cross-fade.</summary>
    private void CopyCrossFade(SceneMaterial outline)
    {
        SceneMaterial? surface = OwnMaterials.FirstOrDefault(material => material != null);
        if (surface == null)
            return;
        outline.SetKeyword(PELOR_RENDER_CROSSFADE, surface.IsKeywordEnabled(PELOR_RENDER_CROSSFADE));
        outline.SetVector(PELOR_DITHER_PARAM, surface.GetVector(PELOR_DITHER_PARAM));
    }

    private void Show(bool outlined)
    {
        if (m_RenderMappingDic is null || m_Added == outlined)
            return;
        m_Added = outlined;
        foreach (var (renderer, materials) in m_RenderMappingDic)
            if (renderer != null)
                renderer.Materials = outlined ? [.. materials, m_OutlineMat] : materials;
    }
}
