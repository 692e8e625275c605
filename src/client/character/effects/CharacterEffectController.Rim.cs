// Rim flashes. They go through the renderers' property blocks, so that no material is copied.
public partial class CharacterEffectController
{
    private const float RestingRimRange = 5f;

    private static readonly int kCHARACTOR_RIM_RANGE_PROP = Shader.PropertyToId("_CharactorRimRange");
    private static readonly int kCHARACTOR_RIM_COLOR_PROP = Shader.PropertyToId("_CharactorRimcolor");
    private static readonly int kCHARACTOR_RIM_INTENSITY_PROP = Shader.PropertyToId("_CharactorIntensity");

    private readonly PropertyBlock m_PBlock = new();

    /// <summary>The queued flashes, oldest first. Only the last one shows; the others count down below it.</summary>
    private List<RimData>? m_RimEffectList;

    /// <summary>
    /// Queues a flash that fades in, holds, and fades out over the rest of <paramref name="lifeTime"/>. The newest
    /// flash is the one that shows. One whose life ends below a newer one is dropped without its callback.
    /// </summary>
    public void SetRimEffect(
        Color rimColor,
        float rimRange,
        float rimIntensity,
        float lifeTime,
        float fadeInTime,
        float keepTime,
        Action? callback = null
    )
    {
        if (lifeTime == 0f || !HasRenderers)
            return;
        float fadeOutTime = lifeTime - fadeInTime - keepTime;
        (m_RimEffectList ??= []).Add(
            new()
            {
                rimColor = rimColor,
                rimRange = rimRange,
                rimIntensity = rimIntensity,
                lifeTime = lifeTime,
                fadeInTime = fadeInTime,
                fadeInTicks = fadeInTime,
                keepTime = keepTime,
                keepTicks = keepTime,
                fadeOutTime = fadeOutTime,
                fadeOutTicks = fadeOutTime,
                callback = callback,
            }
        );
    }

    /// <summary>Ends all flashes without calling their callbacks.</summary>
    public void ResetRimEffect()
    {
        if (!HasRenderers)
            return;
        ApplyRimEffect(Color.Black, RestingRimRange, 0f);
        m_RimEffectList = null;
    }

    private void UpdateRimEffect()
    {
        if (m_RimEffectList is not { } flashes)
            return;
        // A callback that resets the flashes drops the list, which ends the walk.
        for (int i = flashes.Count - 1; i >= 0 && flashes == m_RimEffectList; i--)
        {
            RimData flash = flashes[i];
            float? strength = flash.Step(Time.Delta);
            flashes[i] = flash;
            if (i < flashes.Count - 1)
            {
                if (flash.lifeTime <= 0f)
                    flashes.RemoveAt(i);
            }
            else if (strength is { } shown)
                ApplyRimEffect(flash.rimColor, flash.rimRange, shown * flash.rimIntensity);
            else
            {
                ApplyRimEffect(Color.Black, RestingRimRange, 0f);
                flashes.RemoveAt(i);
                flash.callback?.Invoke();
            }
        }
    }

    private void ApplyRimEffect(Color color, float range, float intensity)
    {
        foreach (Renderer? renderer in renderers ?? [])
        {
            if (renderer == null)
                continue;
            using BlockEdit edit = new(renderer, m_PBlock);
            m_PBlock.SetFloat(kCHARACTOR_RIM_RANGE_PROP, range);
            m_PBlock.SetColor(kCHARACTOR_RIM_COLOR_PROP, color);
            m_PBlock.SetFloat(kCHARACTOR_RIM_INTENSITY_PROP, intensity);
        }
    }

    /// <summary>One queued flash. Each phase has its duration ("Time") and the seconds left of it ("Ticks").</summary>
    public struct RimData
    {
        public Color rimColor;
        public float rimRange;
        public float rimIntensity;
        public float lifeTime;
        public float fadeInTime;
        public float fadeInTicks;
        public float keepTime;
        public float keepTicks;
        public float fadeOutTime;
        public float fadeOutTicks;
        public Action? callback;

        /// <summary>
        /// Advances the current phase. Returns the strength from 0 to 1, or null when all phases are over.
        /// </summary>
        internal float? Step(float delta)
        {
            lifeTime -= delta;
            if (fadeInTicks > 0f)
                return 1f - ShareLeft(fadeInTicks -= delta, fadeInTime);
            if (keepTicks > 0f)
            {
                keepTicks -= delta;
                return 1f;
            }
            if (fadeOutTicks > 0f)
                fadeOutTicks -= delta;
            return fadeOutTicks > 0f ? ShareLeft(fadeOutTicks, fadeOutTime) : null;
        }

        private static float ShareLeft(float ticks, float time) =>
            float.IsFinite(time) ? MathF.Max(ticks, 0f) / time : 1f;
    }
}
