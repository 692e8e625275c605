using VQ.Manager;

/// <summary>
/// Sits on a character's root and dresses its skinned meshes with short effects: a dissolve, rim flashes, a tint, link
/// beams, death particles and a turn of the head. All of them run on scaled time. Without renderers only the head
/// moves.
/// </summary>
public partial class CharacterEffectController : ScriptComponent
{
    private const string DissolveKeyword = "CHARACTOR_DISSOLVE_ON";
    private const string DefaultDissolveTexName = "DissolveNoise";

    private static readonly int DissolveTex = Shader.PropertyToId("_DissolveTex");
    private static readonly int DissolveTexTilling = Shader.PropertyToId("_DissolveTexTilling");
    private static readonly int DissolveIntensity = Shader.PropertyToId("_DissolveIntensity");
    private static readonly int DissolveMaxScale = Shader.PropertyToId("_DissolveMaxScale");
    private static readonly int DissolveInColor = Shader.PropertyToId("_DissolveInColor");
    private static readonly int DissolveOutColor = Shader.PropertyToId("_DissolveOutColor");
    private static readonly int SpecialColor = Shader.PropertyToId("_CharactorSpecialColor");
    private static readonly int SpecialRange = Shader.PropertyToId("_CharactorSpecialRange");

    [NotAuthored]
    public Renderer?[]? renderers;

    /// <summary>The noise texture. The first dissolve loads it, and later ones keep it.</summary>
    public string? m_DissolveTexName = DefaultDissolveTexName;
    public Vector4 m_DissolveTexTilling = new(1, 1, 0, 0);

    /// <summary>Widens the glowing border of the holes.</summary>
    public float m_DissolveMaxScale;
    public Color m_DissolveInColor = Color.Black;
    public Color m_DissolveOutColor = Color.Black;

    private Texture2D? m_DissolveTex;
    private Action? m_DissolveCallback;

    /// <summary>One over the duration of the running dissolve.</summary>
    private float m_DissolveReFadeTime;

    /// <summary>Seconds since the dissolve started, or a negative number while none runs.</summary>
    private float m_DissolveTicks = -1f;
    private bool m_DissolvePauseFlag;
    private bool m_FadeIn;

    private bool HasRenderers => renderers is { Length: > 0 };

    /// <summary>A dissolve of no duration has an infinite rate, which must not be multiplied by zero.</summary>
    private float DissolveProgress => m_DissolveTicks > 0f ? MathF.Min(m_DissolveTicks * m_DissolveReFadeTime, 1f) : 0f;

    /// <summary>
    /// Collects the skinned renderers of all active objects below, as needed after a part was swapped. The character
    /// itself may be hidden meanwhile. A new part joins the running dissolve.
    /// </summary>
    public void RefreshRenderers()
    {
        renderers = [.. Node.ShownComponents<SkinnedRenderer>()];
        if (m_DissolveTicks >= 0f)
            ShowDissolve();
    }

    public void SetRenderVisiable(bool visiable)
    {
        foreach (Renderer? renderer in renderers ?? [])
            if (renderer != null)
                renderer.Enabled = visiable;
    }

    /// <summary>
    /// Replaces a running dissolve, whose callback is then never called. After the callback the character is whole
    /// again, so a fade-out's callback should hide or remove it. A dissolve started from that callback is cancelled.
    /// </summary>
    public void StartDissolveEffect(float dissolveFadeTime, Action? callback, bool fadeIn = false)
    {
        if (!HasRenderers)
            return;
        m_DissolveTicks = 0f;
        m_DissolveReFadeTime = dissolveFadeTime > 0f ? 1f / dissolveFadeTime : float.PositiveInfinity;
        m_DissolveCallback = callback;
        m_FadeIn = fadeIn;
        if (m_DissolveTex == null)
            m_DissolveTex = VQ_ResourceManager.LoadAsset<Texture2D>(
                string.IsNullOrEmpty(m_DissolveTexName) ? DefaultDissolveTexName : m_DissolveTexName
            );
        ShowDissolve();
    }

    public void PauseDissolveEffect(bool pause) => m_DissolvePauseFlag = pause;

    /// <summary>Tints the character until the next call. <paramref name="range"/> is the amount, from 0 to 1.</summary>
    public void SetSpecialColorEffect(Color specialColor, float range) =>
        ChangeMaterials(
            (specialColor, range),
            static (material, tint) =>
            {
                material.SetFloat(SpecialRange, tint.range);
                material.SetColor(SpecialColor, tint.specialColor);
            }
        );

    protected override void WhenCreated() => RefreshRenderers();

    protected override void EachFrame()
    {
        if (!HasRenderers)
            return;
        UpdateDissolveEffect();
        UpdateRimEffect();
        UpdateLinkEffect();
        UpdateLinkEffectX();
        UpdateDeathEffect();
    }

    protected override void EachLateFrame() => LateUpdateHeadLook();

    protected override void WhenDisabled() => ForgetHeadLookState();

    protected override void WhenDestroyed()
    {
        if (m_DissolveTicks >= 0f)
            ResetDissolveEffect();
        ResetRimEffect();
        ReleaseLinkEffect();
        ReleaseLinkEffectX();
        ReleaseDeathEffect();
        m_RimEffectList = null; // the reset keeps it if there are no renderers
        m_DeathFinshed = null;
        m_LookAtTarget = null;
    }

    private void ShowDissolve()
    {
        EnableDissolveKeyword(true);
        if (m_DissolveTex != null)
            ChangeMaterials(this, static (material, self) => self.SetDissolveLook(material));
        ShowDissolveProgress();
    }

    private void ShowDissolveProgress() =>
        ChangeMaterials(
            m_FadeIn ? 1f - DissolveProgress : DissolveProgress,
            static (material, value) => material.SetFloat(DissolveIntensity, value)
        );

    private void SetDissolveLook(SceneMaterial material)
    {
        material.SetTexture(DissolveTex, m_DissolveTex);
        material.SetVector(DissolveTexTilling, m_DissolveTexTilling);
        material.SetFloat(DissolveMaxScale, m_DissolveMaxScale);
        material.SetColor(DissolveInColor, m_DissolveInColor);
        material.SetColor(DissolveOutColor, m_DissolveOutColor);
    }

    private void UpdateDissolveEffect()
    {
        if (m_DissolveTicks < 0f || m_DissolvePauseFlag)
            return;
        m_DissolveTicks += Time.Delta;
        ShowDissolveProgress();
        if (m_FadeIn)
            foreach (Renderer? renderer in renderers ?? [])
                if (HasMaterials(renderer) && !renderer!.Enabled)
                    renderer.Enabled = true;
        if (DissolveProgress < 1f)
            return;
        m_DissolveTicks = -1f;
        try
        {
            Callbacks.CallOnce(ref m_DissolveCallback);
        }
        finally
        {
            ResetDissolveEffect();
        }
    }

    private void ResetDissolveEffect()
    {
        ChangeMaterials(
            0f,
            static (material, zero) =>
            {
                material.SetFloat(DissolveIntensity, zero);
                material.SetFloat(DissolveMaxScale, zero);
            }
        );
        m_DissolvePauseFlag = false;
        m_DissolveReFadeTime = 0f;
        m_DissolveTicks = -1f;
        m_DissolveCallback = null;
        EnableDissolveKeyword(false);
    }

    private void EnableDissolveKeyword(bool enable) =>
        ChangeMaterials(enable, static (material, on) => material.SetKeyword(DissolveKeyword, on));

    /// <summary>Changes the renderers' own copies of their materials, so that no other character is affected.</summary>
    private void ChangeMaterials<T>(T values, Action<SceneMaterial, T> change)
    {
        foreach (Renderer? renderer in renderers ?? [])
        foreach (SceneMaterial? material in HasMaterials(renderer) ? renderer!.Materials : [])
            if (material != null)
                change(material, values);
    }

    private static bool HasMaterials(Renderer? renderer) => renderer != null && renderer.SharedMaterials.Length > 0;
}
