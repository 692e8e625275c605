// What a scene authors for each weather, and views that let one piece of code serve all of them.
public partial class ESystem
{
    public enum EWeatherType
    {
        Normal,
        Rain,
        Snow,
        Dust,
        BuriningSun,
    }

    // The intensity of each weather, from 0 to 1.
    public float GlobalWet;
    public float GlobalSnow;
    public float DustIntensity;
    public float BuriningSunIntensity = 1f;

    // The brightness that the scene loses by day under the full weather sky, and its tint there.
    public float RainMinDark = 0.8f;
    public float SnowMinDark = 0.8f;
    public float DustMinDark = 0.8f;
    public float BuriningSunMinDark;
    public Color RainMinColor = Color.White;
    public Color SnowMinColor = Color.White;
    public Color DustMinColor = Color.White;
    public Color BuriningSunMinColor = Color.White;

    // The same for characters.
    public float RainRoleReduceBrightness;
    public float SnowRoleReduceBrightness;
    public float DustRoleReduceBrightness;
    public float BuriningSunRoleReduceBrightness;
    public Color RainRoleMinColor = Color.White;
    public Color SnowRoleMinColor = Color.White;
    public Color DustRoleMinColor = Color.White;
    public Color BuriningSunRoleMinColor = Color.White;

    // The main light's shadow strength at full intensity, and the factor of its colour.
    public float RainShadowIntensity = 0.5f;
    public float SnowShadowIntensity = 0.5f;
    public float DustShadowIntensity = 0.5f;
    public float BuriningSunShadowIntensity = 0.5f;
    public Color RainMainColorAdjust = Color.White;
    public Color SnowMainColorAdjust = Color.White;
    public Color DustMainColorAdjust = Color.White;
    public Color BuriningSunMainColorAdjust = Color.White;

    // The rigs: objects with particle systems, which follow the camera.
    public List<SceneObject?> rainEff = [];
    public List<SceneObject?> snowEff = [];
    public List<SceneObject?> dustEff = [];

    // A weather without a sound plays that of the weather before it.
    public string RainAudioName = "";
    public string SnowAudioName = "";
    public string DustAudioName = "";

    // These shrink away as the weather grows.
    public List<ParticleSystem?> rainDisappearPS = [];
    public List<ParticleSystem?> snowDisappearPS = [];
    public List<ParticleSystem?> dustDisappearPS = [];

    // These are hidden while the weather lasts.
    public List<Renderer?> rainHideRenders = [];
    public List<Renderer?> snowHideRenders = [];
    public List<Renderer?> dustHideRenders = [];

    // These stand still while it snows.
    public List<ParticleSystem?> snowPausePS = [];
    public List<ScrollingUVs?> snowScrollingUVs = [];
    public List<Animator?> snowPauseAniamtors = [];

    // The intensities as last handled.
    private float _globalWet;
    private float _globalSnow;
    private float _dustIntensity;
    private float _buriningSunIntensity;

    // True while the weather is at or above its threshold.
    private bool _rainning;
    private bool _snowing;
    private bool _dusting;
    private bool _buriningSuning;

    // The authored values of the particle systems that the weather scales.
    private readonly List<RigParticles> _rainEffPs = [];
    private readonly List<RigParticles> _snowEffPs = [];
    private readonly List<RigParticles> _dustEffPs = [];
    private readonly List<PSStartSize> _rainDisappearPsStartSizes = [];
    private readonly List<PSStartSize> _snowDisappearPsStartSizes = [];
    private readonly List<PSStartSize> _dustDisappearPsStartSizes = [];

    private readonly record struct RigParticles(ParticleSystem System, int MaxParticles, float StartSize);

    private readonly record struct WeatherLook(
        float Intensity,
        float MinDark,
        Color MinColor,
        float RoleReduceBrightness,
        Color RoleMinColor,
        float ShadowIntensity,
        Color MainColorAdjust
    );

    private readonly record struct WeatherEffects(
        List<SceneObject?> Rigs,
        List<RigParticles> Particles,
        List<ParticleSystem?> Disappearing,
        List<PSStartSize> DisappearingSizes,
        List<Renderer?> Hidden,
        string AudioName
    );

    private readonly ref struct WeatherState(ref float intensity, ref float handled, ref bool isOn)
    {
        public readonly ref float Intensity = ref intensity;
        public readonly ref float Handled = ref handled;
        public readonly ref bool IsOn = ref isOn;
    }

    private WeatherLook LookOf(EWeatherType type) =>
        type switch
        {
            EWeatherType.Rain => new(
                GlobalWet,
                RainMinDark,
                RainMinColor,
                RainRoleReduceBrightness,
                RainRoleMinColor,
                RainShadowIntensity,
                RainMainColorAdjust
            ),
            EWeatherType.Snow => new(
                GlobalSnow,
                SnowMinDark,
                SnowMinColor,
                SnowRoleReduceBrightness,
                SnowRoleMinColor,
                SnowShadowIntensity,
                SnowMainColorAdjust
            ),
            EWeatherType.Dust => new(
                DustIntensity,
                DustMinDark,
                DustMinColor,
                DustRoleReduceBrightness,
                DustRoleMinColor,
                DustShadowIntensity,
                DustMainColorAdjust
            ),
            EWeatherType.BuriningSun => new(
                BuriningSunIntensity,
                BuriningSunMinDark,
                BuriningSunMinColor,
                BuriningSunRoleReduceBrightness,
                BuriningSunRoleMinColor,
                BuriningSunShadowIntensity,
                BuriningSunMainColorAdjust
            ),
            _ => new(0f, 0f, Color.White, 0f, Color.White, 0f, Color.White),
        };

    /// <summary>Returns null for clear weather and burning sun, which have no objects and no sound.</summary>
    private WeatherEffects? EffectsOf(EWeatherType type) =>
        type switch
        {
            EWeatherType.Rain => new(
                rainEff,
                _rainEffPs,
                rainDisappearPS,
                _rainDisappearPsStartSizes,
                rainHideRenders,
                RainAudioName
            ),
            EWeatherType.Snow => new(
                snowEff,
                _snowEffPs,
                snowDisappearPS,
                _snowDisappearPsStartSizes,
                snowHideRenders,
                SnowAudioName
            ),
            EWeatherType.Dust => new(
                dustEff,
                _dustEffPs,
                dustDisappearPS,
                _dustDisappearPsStartSizes,
                dustHideRenders,
                DustAudioName
            ),
            _ => null,
        };

    /// <summary>Clear weather has no state, so do not ask for it.</summary>
    private WeatherState StateOf(EWeatherType type) =>
        type switch
        {
            EWeatherType.Rain => new(ref GlobalWet, ref _globalWet, ref _rainning),
            EWeatherType.Snow => new(ref GlobalSnow, ref _globalSnow, ref _snowing),
            EWeatherType.Dust => new(ref DustIntensity, ref _dustIntensity, ref _dusting),
            _ => new(ref BuriningSunIntensity, ref _buriningSunIntensity, ref _buriningSuning),
        };
}
