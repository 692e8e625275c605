/// <summary>Lets the first ready <see cref="GrassInteractionApply"/> render, once a frame before any camera.</summary>
public sealed partial class GrassInteractionApplyMgr
{
    private const string m_ProfilingSampler = "Grass Interaction";

    [PerHost]
    private static GrassInteractionApplyMgr? s_mgr;

    private readonly List<GrassInteractionApply> m_Renderers = [];
    private bool m_Init;

    public static GrassInteractionApplyMgr Instance => s_mgr ??= new();

    /// <summary>
    /// The first renderer to be added hooks the frame event, and the order of adding decides which
    /// one is asked to draw first.
    /// </summary>
    public void AddRender(GrassInteractionApply? r)
    {
        ClearEmptyRenderers();
        if (r == null)
            return;
        Init();
        if (!m_Renderers.Contains(r))
            m_Renderers.Add(r);
    }

    public void RemoveRender(GrassInteractionApply r)
    {
        ClearEmptyRenderers();
        m_Renderers.Remove(r);
        if (m_Renderers.Count == 0)
            Release();
    }

    public void Init()
    {
        // The flag keeps the handler attached only once; attached twice, it would fade and swap
        // the textures twice a frame.
        if (!m_Init)
            StageHost.Current.Graphics.FrameBegins += OnBeginFrameRendering;
        m_Init = true;
    }

    /// <summary>
    /// This empties the list too, so a renderer that is still enabled has to be added again before
    /// it can draw.
    /// </summary>
    public void Release()
    {
        m_Renderers.Clear();
        if (!m_Init)
            return;
        m_Init = false;
        StageHost.Current.Graphics.FrameBegins -= OnBeginFrameRendering;
        // No further frame does this, and the grass would go on reading a released texture.
        CommandBuffer cmd = CommandBuffer.Borrow(m_ProfilingSampler);
        GrassInteractionApply.ClearGrassObstacleParams(cmd);
        StageHost.Current.Graphics.Execute(cmd);
        CommandBuffer.GiveBack(cmd);
    }

    /// <summary>
    /// AddRender lets no null in, so this drops renderers that have come to compare equal to null
    /// since.
    /// </summary>
    public void ClearEmptyRenderers() => m_Renderers.RemoveAll(static r => r == null);

    private void OnBeginFrameRendering(CommandBuffer cmd)
    {
        ClearEmptyRenderers();
        cmd.BeginSample(m_ProfilingSampler);
        try
        {
            // Stops at the first renderer that draws, and the later ones are not run in that
            // frame. Black is bound only if none drew; the finally block ends the sample either
            // way.
            foreach (GrassInteractionApply renderer in m_Renderers)
                if (renderer.OnBeginFrameRendering(cmd))
                    return;
            GrassInteractionApply.ClearGrassObstacleParams(cmd);
        }
        finally
        {
            cmd.EndSample(m_ProfilingSampler);
        }
    }
}
