/// <summary>Gives all renderers of a model one of several preset colours, through their property blocks.</summary>
public class SetRenderColor : ScriptComponent
{
    public string m_ColorPropertyName = "_Color";
    public Color[] m_ColorGroup = [];

    private readonly PropertyBlock m_Block = new();
    private Renderer[] m_Renders = [];

    public bool NotReady() => m_Renders.Length == 0;

    public void SetColor(int colorIndex)
    {
        // The cast turns a negative index into a huge one, -1 into 4294967295, so one comparison
        // rejects both ends.
        if ((uint)colorIndex >= m_ColorGroup.Length)
            return;
        foreach (Renderer renderer in m_Renders)
            if (renderer != null)
                using (new BlockEdit(renderer, m_Block))
                    m_Block.SetColor(m_ColorPropertyName, m_ColorGroup[colorIndex]);
    }

    /// <summary>
    /// The renderers are collected once, so a SetColor before this reaches none, and children added
    /// later are left out.
    /// </summary>
    protected override void WhenStarted() => m_Renders = GetComponentsInChildren<Renderer>();
}
