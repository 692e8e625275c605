// Death particles: one pooled copy of an effect for each skinned mesh, emitting from that mesh's vertices.
public partial class CharacterEffectController
{
    private readonly List<SceneObject> m_DeathEffectGOes = [];
    private Animator? m_DeathAnimator;
    private AnimatorCulling m_DeathCullMode;
    private Action? m_DeathFinshed;
    private int m_MaxEffectCount;

    /// <summary>The seconds left of the death effect, which runs while this is above zero.</summary>
    private float m_LifeTime;

    /// <summary>
    /// Lets the character crumble into the particles of a template. If that cannot start, or another death effect runs,
    /// the callback comes at once. With a life time of zero or less the effect stays until the controller is destroyed.
    /// </summary>
    public void StartDeathPsEffect(
        string? deathEffectName,
        int maxEffectCount,
        float lifeTime,
        Action? deathFinished = null
    )
    {
        if (!HasRenderers || m_LifeTime > 0f || string.IsNullOrEmpty(deathEffectName))
        {
            deathFinished?.Invoke();
            return;
        }
        bool wasShowing = m_DeathEffectGOes.Count > 0;
        m_MaxEffectCount = maxEffectCount;
        foreach (Renderer? renderer in renderers!)
            if (renderer != null && renderer is SkinnedRenderer skin)
                AddDeathEffect(deathEffectName, skin);
        if (m_DeathEffectGOes.Count == 0)
        {
            deathFinished?.Invoke();
            return;
        }
        if (!wasShowing)
            AnimateOffScreen();
        m_LifeTime = lifeTime;
        m_DeathFinshed = deathFinished;
    }

    private void AddDeathEffect(string name, SkinnedRenderer skin)
    {
        SceneObject? effect = CharacterEffectPool.GetGO(name);
        if (effect == null)
            return;
        m_DeathEffectGOes.Add(effect);
        effect.SetActive(true);
        InitShape(effect, skin);
    }

    /// <summary>
    /// The particles follow the pose, which must go on although the meshes are hidden or out of view.
    /// </summary>
    private void AnimateOffScreen()
    {
        if (m_DeathAnimator == null)
            m_DeathAnimator = GetComponent<Animator>();
        if (m_DeathAnimator == null)
            return;
        m_DeathCullMode = m_DeathAnimator.Culling;
        m_DeathAnimator.Culling = AnimatorCulling.AlwaysAnimate;
    }

    private void InitShape(SceneObject go, SkinnedRenderer smr)
    {
        foreach (ParticleSystem system in go.GetComponentsInChildren<ParticleSystem>())
        {
            system.Main.MaxParticles = m_MaxEffectCount;
            system.Shape.Enabled = true;
            system.Shape.Kind = ParticleShapeKind.SkinnedRenderer;
            system.Shape.SkinnedRenderer = smr;
            system.Shape.Mesh = smr.SharedMesh;
            system.Shape.MeshEmission = ParticleMeshEmission.Vertex;
        }
    }

    private void UpdateDeathEffect()
    {
        if (!(m_LifeTime > 0f) || (m_LifeTime -= Time.Delta) > 0f)
            return;
        m_LifeTime = 0f;
        ReleaseDeathEffect();
        if (m_DeathAnimator != null)
            m_DeathAnimator.Culling = m_DeathCullMode;
        Callbacks.CallOnce(ref m_DeathFinshed);
    }

    private void ReleaseDeathEffect()
    {
        SceneObject[] effects = [.. m_DeathEffectGOes.Where(effect => effect != null)];
        m_DeathEffectGOes.Clear();
        foreach (SceneObject effect in effects)
        {
            // A copy that waits in the pool must not keep this character and its meshes in memory.
            foreach (ParticleSystem system in effect.GetComponentsInChildren<ParticleSystem>())
                (system.Shape.SkinnedRenderer, system.Shape.Mesh) = (null, null);
            CharacterEffectPool.Relese(effect);
        }
    }
}
