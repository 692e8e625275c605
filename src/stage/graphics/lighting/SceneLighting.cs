using Stage.Graphics;

namespace Stage;

/// <summary>A scene's ambient light, sky and fog. If several are enabled, the one enabled last applies.</summary>
public sealed class SceneLighting : Behaviour
{
    public SceneMaterial? Skybox { get; set; }
    public Light? Sun { get; set; }
    public AmbientMode AmbientMode { get; set; } = AmbientMode.Trilight;
    public Color AmbientSkyColor { get; set; } = new LightingState().Above;
    public Color AmbientEquatorColor { get; set; } = new LightingState().Around;
    public Color AmbientGroundColor { get; set; } = new LightingState().Below;
    public float AmbientIntensity { get; set; } = 1f;
    public float ReflectionIntensity { get; set; } = 1f;

    /// <summary>What smooth surfaces mirror: see <see cref="RenderSettings.ReflectionPicture"/>.</summary>
    public Texture? ReflectionPicture { get; set; }

    /// <summary>The sunlight that shadows let through.</summary>
    public Color ShadowColor { get; set; } = Color.Black;
    public bool Fog { get; set; }
    public Color FogColor { get; set; } = Color.Gray;
    public float FogStart { get; set; }
    public float FogEnd { get; set; } = 300f;

    /// <summary>If positive, it replaces the fog's start and end: see <see cref="RenderSettings.FogDensity"/>.</summary>
    public float FogDensity { get; set; }
    public Texture2D[] Lightmaps { get; set; } = [];

    private LightingState? state;

    private protected override void Joined()
    {
        state = new()
        {
            Sky = Skybox,
            Sun = Sun,
            Ambient = AmbientMode,
            Above = AmbientSkyColor,
            Around = AmbientEquatorColor,
            Below = AmbientGroundColor,
            AmbientIntensity = AmbientIntensity,
            ReflectionIntensity = ReflectionIntensity,
            ReflectionPicture = ReflectionPicture,
            ShadowColor = ShadowColor,
            Lightmaps = Lightmaps,
            Fog = Fog,
            FogColor = FogColor,
            FogStart = FogStart,
            FogEnd = FogEnd,
            FogDensity = FogDensity,
        };
        StageHost.Current.Graphics.Lightings.Add(state);
        state.ApplyFog();
    }

    private protected override void Left()
    {
        GraphicsWorld world = StageHost.Current.Graphics;
        bool held = world.Lighting == state;
        world.Lightings.Remove(state!);
        if (held)
            world.Lighting.ApplyFog();
    }
}
