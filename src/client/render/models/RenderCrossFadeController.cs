using VQ.Manager;

/// <summary>
/// Fades a whole model in three ways that may run at once: by dithering, by dissolving into another texture, and by
/// blending colour properties. Only the renderers' own material instances are changed. Starting a fade replaces a
/// running one of its kind and drops that one's callback. A callback runs when its fade is fully over, so it may start
/// the next.
/// </summary>
public class RenderCrossFadeController : ScriptComponent
{
    public const string PELOR_DITHER_PARAM = "_CrossFade";
    public const string PELOR_RENDER_CROSSFADE = "LOD_FADE_CROSSFADE";
    public const string PELOR_FADE_TEXTURE_2D = "_CharacterFadeTex";
    public const string PELOR_FADE_DISSOLVE_TEXTURE_2D = "_CharacterFadeDissolveTex";
    public const string PELOR_FADE_PERCENTAGE = "_CharacteFadePercentage";
    public const string PELOR_FADE_DISSOLVE_TEXTURE_2D_TILLINGOFFSET = "_CharacteFadeDissolveTillingOffset";
    public const string PELOR_FADE_EDGE_IN_COLOR = "_FadeDissolveInColor";
    public const string PELOR_FADE_EDGE_OUT_COLOR = "_FadeDissolveOutColor";
    public const string PELOR_FADE_GLOSSMAPSCALE = "_GlossMapScale";
    public const string PELOR_TEXTURE_FADE_ON = "ALBEDO_FADE_ON";

    public enum EPropertyType
    {
        Color = 0,
    }

    /// <summary>A colour property that goes from its old to its new value as the model fades in.</summary>
    [Serializable]
    public class PropertyData
    {
        public Renderer? m_Render;
        public EPropertyType m_Type;
        public string m_PropertyName = "_TintColor";
        public Color m_ColorOld;
        public Color m_ColorNew;
    }

    public Renderer?[]? m_Renders;
    public string m_DitherMaskTexName = "DitherMask";

    /// <summary>What the surface dissolves into. Disabling the component drops it.</summary>
    public Texture2D? m_FadeTexture;
    public string m_DissolveTextureName = "DissolveNoise";
    public Vector4 m_DissolveTillingOffset = new(5, 5, 0, 0);
    public Color m_FadeDissolveEdgeInColor;
    public Color m_FadeDissolveEdgeOutColor;

    /// <summary>The gloss scale at the dissolve values 0 and 1.</summary>
    public Vector2 m_FadeGlossValue = new(0.8f, 0.2f);
    public List<PropertyData?>? m_PropertyArray = [];

    private Texture2D? m_DissolveTexture;
    private Fade crossFade;
    private Fade textureFade;
    private Fade propertyFade;
    private bool hasDissolved;

    /// <summary>The dither value: from -1 to 0 when fading in, from 1 to 0 when fading out.</summary>
    public float m_CrossFadePercentage { get; private set; }

    private bool CanDissolve => m_FadeTexture != null && m_DissolveTexture != null && m_Renders is { Length: > 0 };

    public void RefreshRenders() => m_Renders = [.. Node.ShownComponents<Renderer>()];

    public void StartRenderFade(float fadeTime, bool fadeIn, Action? callback = null)
    {
        if (!(fadeTime > 0f))
        {
            callback?.Invoke();
            return;
        }
        FindRenders();
        crossFade = new(fadeTime, fadeIn, callback);
        BeginDither();
    }

    public void StopRenderFade()
    {
        if (crossFade.IsRunning)
            EndCrossFade();
    }

    /// <summary>Sets the dither value. The materials get it with the next step of a running fade.</summary>
    public void SetCrossFadePercent(float p) => m_CrossFadePercentage = crossFade.In ? -p : p;

    /// <summary>
    /// Fading in shows the fade texture in the end. Without that texture or the noise, the end state comes at once.
    /// </summary>
    public void StartRenderTextureFade(float fadeTime, bool fadeIn, Action? callback = null)
    {
        FindRenders();
        if (m_DissolveTexture == null && !string.IsNullOrEmpty(m_DissolveTextureName))
            m_DissolveTexture = VQ_ResourceManager.LoadAsset<Texture2D>(m_DissolveTextureName);
        bool runs = fadeTime > 0f && CanDissolve;
        SetKeyword(PELOR_TEXTURE_FADE_ON, runs || fadeIn);
        if (runs || fadeIn)
            SetDissolveLook();
        // A frame may be drawn before the first step, so a fade that runs begins with its start value.
        ShowDissolve(runs == fadeIn ? 0f : 1f);
        hasDissolved = true;
        if (runs)
            textureFade = new(fadeTime, fadeIn, callback);
        else
            callback?.Invoke();
    }

    public void StopRenderTextureFade()
    {
        if (!textureFade.IsRunning)
            return;
        ShowDissolve(0f);
        SetKeyword(PELOR_TEXTURE_FADE_ON, false);
        textureFade.End();
    }

    /// <summary>
    /// Without entries in <see cref="m_PropertyArray"/> nothing happens, and the callback is not called.
    /// </summary>
    public void StartPropertyValueFade(bool fadeIn, float fadeTime, Action? callback = null)
    {
        if (m_PropertyArray is not { Count: > 0 })
            return;
        propertyFade = new(fadeTime, fadeIn, callback);
        if (propertyFade.IsRunning)
            return;
        ShowColors(fadeIn ? 1f : 0f);
        propertyFade.End();
    }

    protected override void WhenCreated() => FindRenders();

    protected override void WhenEnabled()
    {
        if (crossFade.IsRunning)
            BeginDither();
    }

    /// <summary>A fade may start before the model is shown for the first time, and so before this is created.</summary>
    private void FindRenders()
    {
        if (m_Renders is not { Length: > 0 })
            RefreshRenders();
    }

    protected override void EachFrame()
    {
        if (crossFade.IsRunning)
            StepCrossFade();
        if (textureFade.IsRunning && CanDissolve)
            StepDissolve();
        if (!propertyFade.IsRunning)
            return;
        bool goesOn = propertyFade.Step();
        ShowColors(propertyFade.Value);
        if (!goesOn)
            propertyFade.End();
    }

    /// <summary>Running fades keep their time and callback, and go on when the component is enabled again.</summary>
    protected override void WhenDisabled()
    {
        m_FadeTexture = null;
        m_DissolveTexture = null;
        // Hair has a gloss scale of its own, which must last if the model never dissolved.
        if (hasDissolved)
            ShowDissolve(0f);
        SetKeyword(PELOR_TEXTURE_FADE_ON, false);
        ClearDither();
    }

    private void BeginDither()
    {
        SetKeyword(PELOR_RENDER_CROSSFADE, true);
        SetCrossFadePercent(crossFade.Left);
        ShowCrossFade();
    }

    private void StepCrossFade()
    {
        if (!crossFade.Step())
        {
            EndCrossFade();
            return;
        }
        SetCrossFadePercent(crossFade.Left);
        ShowCrossFade();
    }

    private void EndCrossFade()
    {
        m_CrossFadePercentage = 0f;
        ShowCrossFade();
        ClearDither();
        crossFade.End();
    }

    private void ShowCrossFade()
    {
        if (m_CrossFadePercentage != 0f)
            Change(
                new Vector4(m_CrossFadePercentage, 1, 0, 0),
                static (material, value) => material.SetVector(PELOR_DITHER_PARAM, value)
            );
        foreach (Renderer? renderer in m_Renders ?? [])
            if (crossFade.In && TakesPart(renderer))
                renderer!.Enabled = true;
    }

    private void ClearDither()
    {
        m_CrossFadePercentage = 0f;
        SetKeyword(PELOR_RENDER_CROSSFADE, false);
        Change(Vector4.Zero, static (material, value) => material.SetVector(PELOR_DITHER_PARAM, value));
    }

    private void StepDissolve()
    {
        if (textureFade.Step())
        {
            ShowDissolve(textureFade.Value);
            return;
        }
        // Short of the end value, specks of the old look and its glowing edge would stay.
        ShowDissolve(textureFade.In ? 1f : 0f);
        if (!textureFade.In)
            SetKeyword(PELOR_TEXTURE_FADE_ON, false);
        textureFade.End();
    }

    private void SetDissolveLook() =>
        Change(
            this,
            static (material, self) =>
            {
                material.SetTexture(PELOR_FADE_TEXTURE_2D, self.m_FadeTexture);
                material.SetTexture(PELOR_FADE_DISSOLVE_TEXTURE_2D, self.m_DissolveTexture);
                material.SetVector(PELOR_FADE_DISSOLVE_TEXTURE_2D_TILLINGOFFSET, self.m_DissolveTillingOffset);
                material.SetColor(PELOR_FADE_EDGE_IN_COLOR, self.m_FadeDissolveEdgeInColor);
                material.SetColor(PELOR_FADE_EDGE_OUT_COLOR, self.m_FadeDissolveEdgeOutColor);
            }
        );

    private void ShowDissolve(float value) =>
        Change(
            (Share: value, Gloss: Maths.Lerp(m_FadeGlossValue.X, m_FadeGlossValue.Y, value)),
            static (material, values) =>
            {
                material.SetFloat(PELOR_FADE_PERCENTAGE, values.Share);
                material.SetFloat(PELOR_FADE_GLOSSMAPSCALE, values.Gloss);
            }
        );

    private void ShowColors(float value)
    {
        foreach (PropertyData? entry in m_PropertyArray ?? [])
            if (entry is { m_Type: EPropertyType.Color, m_PropertyName.Length: > 0 })
                Change(
                    entry.m_Render,
                    (Name: entry.m_PropertyName, Color: Color.Lerp(entry.m_ColorOld, entry.m_ColorNew, value)),
                    static (material, values) => material.SetColor(values.Name, values.Color)
                );
    }

    private void SetKeyword(string keyword, bool on) =>
        Change((keyword, on), static (material, values) => material.SetKeyword(values.keyword, values.on));

    private void Change<T>(T values, Action<SceneMaterial, T> change)
    {
        foreach (Renderer? renderer in m_Renders ?? [])
            Change(renderer, values, change);
    }

    private static void Change<T>(Renderer? renderer, T values, Action<SceneMaterial, T> change)
    {
        if (!TakesPart(renderer))
            return;
        foreach (SceneMaterial? material in renderer!.Materials)
            if (material != null)
                change(material, values);
    }

    private static bool TakesPart(Renderer? renderer) => renderer != null && renderer.SharedMaterials.Length > 0;

    private struct Fade(float duration, bool fadeIn, Action? callback)
    {
        private readonly float duration = duration;
        private float tick = duration;
        private Action? callback = callback;

        public readonly bool In => fadeIn;
        public readonly bool IsRunning => tick > 0f;

        /// <summary>The fraction of the time that is left.</summary>
        public readonly float Left => Maths.Clamp01(tick / duration);

        /// <summary>Rises from 0 to 1 when fading in, and falls when fading out.</summary>
        public readonly float Value => fadeIn ? 1f - Left : Left;

        /// <summary>Returns false when the time is over.</summary>
        public bool Step() => (tick -= Time.Delta) > 0f;

        public void End()
        {
            tick = 0f;
            Callbacks.CallOnce(ref callback);
        }
    }
}
