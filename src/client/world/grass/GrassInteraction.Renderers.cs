using Stage.Scenes;

// Shaking single tufts through their property blocks, for grass that is made of many small renderers. The client does
// not call this itself: it bends grass through the texture of GrassInteractionApply.
public partial class GrassInteraction
{
    public const string ParamNameGrassGlobalObstacleParams = "_GrassGlobalObstacleParams";
    public const string ParamNameGrassObstacleProcess = "_GrassObstacleProcess";
    public const string ParamNameGrassObstacleParams = "_GrassObstacleParams";
    public const string ParamNameGrassObstacleOffset = "_GrassObstacleOffset";
    public const string ParamNameGrassObstacleAmplitude = "_GrassObstacleAmplitude";
    public const string ParamNameWaveParams = "_WaveParams";
    private const float BlockSize = 32f;
    private const int Y_IDX_MUL = 256;

    private sealed class RendererData(MeshRenderer renderer)
    {
        public readonly MeshRenderer render = renderer;

        /// <summary>Null unless the renderer is being animated.</summary>
        public PropertyBlock? prop;

        public bool IsShown => render != null && render.Enabled && render.Owner.ActiveInHierarchy;

        public void Stop()
        {
            prop = null;
            if (render != null)
                render.SetPropertyBlock(null);
        }
    }

    private readonly record struct GrassRenderersBlock(int idx, List<RendererData> renderers);

    private readonly Dictionary<int, GrassRenderersBlock> m_GrassRenderers = [];
    private readonly List<RendererData> m_GrassRendersInUpdate = [];
    private bool m_Enabled;

    public static int PositionToIdx(Vector3 position) => BlockOf(position.X) + BlockOf(position.Z) * Y_IDX_MUL;

    /// <summary>Files the grass renderers below this object's parent by their position.</summary>
    public void InitGrassRenderers(bool reInit)
    {
        if (m_Enabled && !reInit)
            return;
        ResetGrassRenderers(reInit);
        m_Enabled = true;
        m_GlobalAnimProcess = new(0f, System.Random.Shared.NextSingle() * MathF.Tau);
        if (m_GrassRenderers.Count > 0)
            return;
        SceneNode root = Node.Parent != null ? Node.Parent : Node;
        foreach (MeshRenderer renderer in root.GetComponentsInChildren<MeshRenderer>(includeInactive: true))
        {
            if (!IsGrass(renderer.SharedMaterial))
                continue;
            int idx = PositionToIdx(renderer.Node.Position);
            if (!m_GrassRenderers.TryGetValue(idx, out GrassRenderersBlock block))
                m_GrassRenderers[idx] = block = new(idx, []);
            block.renderers.Add(new(renderer));
        }
    }

    public void OnSceneLoaded(Scene scene, SceneLoadMode mode)
    {
        if (mode == SceneLoadMode.Additive && IsActiveAndEnabled && s_EnableGrassAnim)
            InitGrassRenderers(true);
    }

    /// <summary>Starts to shake the renderers within range of a moving obstacle.</summary>
    public void TriggerGrassObstacleAnim(float dt, Vector3 pos, float range)
    {
        for (int z = BlockOf(pos.Z - range); z <= BlockOf(pos.Z + range); z++)
        for (int x = BlockOf(pos.X - range); x <= BlockOf(pos.X + range); x++)
        {
            if (!m_GrassRenderers.TryGetValue(x + z * Y_IDX_MUL, out GrassRenderersBlock block))
                continue;
            foreach (RendererData data in block.renderers)
                if (data.prop is null && UpdateGrassObstacleAnim(data, dt, pos, range, isMoving: true))
                    m_GrassRendersInUpdate.Add(data);
        }
    }

    public void UpdateGrassObstacleAnims(float dt, Vector3 pos, float range, bool isMoving)
    {
        for (int i = m_GrassRendersInUpdate.Count - 1; i >= 0; i--)
        {
            if (UpdateGrassObstacleAnim(m_GrassRendersInUpdate[i], dt, pos, range, isMoving))
                continue;
            m_GrassRendersInUpdate[i].Stop();
            m_GrassRendersInUpdate.RemoveAt(i);
        }
    }

    public void UpdateGrassGlobalObstacleParams(Vector3 pos, float range) =>
        Shader.SetGlobalVector(ParamNameGrassGlobalObstacleParams, new(pos.X, pos.Z, -2f / range, 2f));

    public void StopGrassObstacleAnims()
    {
        foreach (RendererData data in m_GrassRendersInUpdate)
            data.Stop();
        m_GrassRendersInUpdate.Clear();
    }

    /// <param name="release">True to forget the filed renderers as well.</param>
    public void ResetGrassRenderers(bool release)
    {
        StopGrassObstacleAnims();
        Shader.SetGlobalVector(ParamNameGrassGlobalOffset, Vector4.Zero);
        Shader.SetGlobalVector(ParamNameGrassGlobalObstacleParams, Vector4.Zero);
        if (release)
            m_GrassRenderers.Clear();
        m_Enabled = false;
    }

    private static int BlockOf(float coordinate) => (int)MathF.Floor(coordinate / BlockSize);

    private static bool IsGrass(SceneMaterial? material) =>
        material != null
        && material.HasProperty(ParamNameGrassObstacleProcess)
        && material.HasProperty(ParamNameGrassObstacleOffset);

    /// <summary>Advances one renderer. Returns false if it is hidden, out of range or has come to rest.</summary>
    private static bool UpdateGrassObstacleAnim(RendererData data, float dt, Vector3 pos, float range, bool isMoving)
    {
        if (!data.IsShown)
            return false;
        Vector3 away = data.render.Node.Position - pos;
        float distance = new Vector2(away.X, away.Z).Length;
        if (distance >= range)
            return false;

        Vector4 process = data.prop?.GetVector(ParamNameGrassObstacleProcess) ?? Vector4.Zero;
        float wanted = isMoving ? (1f - distance / range) * ObstacleAmplitude : 0f;
        float amplitude = MathF.Max(process.Y - ObstacleAmplitudeFadeOutSpeed * dt, wanted);
        if (amplitude <= 0f)
            return false;

        float phase = process.X + ObstacleAnimSpeed * dt;
        SceneMaterial? material = data.render.SharedMaterial;
        float reach = material != null ? material.GetVector(ParamNameWaveParams).Z : 0f;
        data.prop ??= new();
        data.prop.SetVector(ParamNameGrassObstacleProcess, new(phase, amplitude, away.X, away.Z));
        data.prop.SetFloat(ParamNameGrassObstacleAmplitude, amplitude * MathF.Sin(phase) * reach);
        data.render.SetPropertyBlock(data.prop);
        return true;
    }
}
