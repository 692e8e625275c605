namespace Stage.Graphics;

/// <summary>
/// The fog's colour, the twilight and the scene's light, worked out from the environment's global values. They are the
/// same for all that a camera draws, so shaders read them as uniforms instead of computing them for each vertex.
/// </summary>
internal static class EnvironmentLight
{
    private static readonly int FogColor = Shader.PropertyToId("_GlobalFogColor");
    private static readonly int SkyChange = Shader.PropertyToId("_GlobalSkyChange");
    private static readonly int Brightness = Shader.PropertyToId("_GlobalBrightness");
    private static readonly int Night = Shader.PropertyToId("_GlobalT2CD2N");
    private static readonly int TwilightColor = Shader.PropertyToId("_GlobalTwilight");
    private static readonly int HasMainLight = Shader.PropertyToId("_GlobalHasMainLight");
    private static readonly int SunColor = Shader.PropertyToId("_MainLightColor");
    private static readonly int MainLight = Shader.PropertyToId("_GlobalSceneMainLightColor");
    private static readonly int Tint = Shader.PropertyToId("_GlobalSceneColor");
    private static readonly int ReflectionRamp = Shader.PropertyToId("_GlobalSceneGISpecAdjust");

    private static readonly int Fog = Shader.PropertyToId("_FogLight");
    private static readonly int Twilight = Shader.PropertyToId("_Twilight");
    private static readonly int Sunlight = Shader.PropertyToId("_SceneSunlight");
    private static readonly int Daylight = Shader.PropertyToId("_SceneDaylight");
    private static readonly int Reflections = Shader.PropertyToId("_SceneReflections");

    public static void Apply(ShaderValues globals)
    {
        float sky = globals.Vector(SkyChange).X;
        float night = globals.Vector(Night).X;
        float hasMainLight = globals.Vector(HasMainLight).X;

        // Clouds take the twilight away.
        Vector3 twilight = Linear(globals.Vector(TwilightColor));
        float strength = globals.Vector(TwilightColor).W * hasMainLight * (1f - sky);

        // A weather has one fog colour for day and night, so the night darkens it here. Lightning lights it up.
        Vector3 dark = Vector3.One - new Vector3(1.1f, 1.03f, 0.85f) * (night * sky);
        Vector3 lit = Vector3.Scale(dark, dark) + Vector3.One * (MathF.Max(globals.Vector(Brightness).X, 0f) * sky);
        Vector3 fog = Vector3.Scale(Linear(globals.Vector(FogColor)), lit);
        Vector3 glow = (twilight + new Vector3(0.1f, 0.1f, 0.22f)) * (0.3f * (fog.X + fog.Y + fog.Z) + 0.15f);

        // Without an environment, the scene's sun stands in for its main light, and reflections have their full strength.
        Vector3 tint = globals.Vector(Tint);
        Vector3 sun = Vector3.Scale(globals.Vector(SunColor), tint);
        sun = Vector3.LerpUnclamped(sun, globals.Vector(MainLight), hasMainLight);
        Vector3 ofSun = Vector3.LerpUnclamped(Vector3.One, twilight * 2.6f, strength);
        Vector3 ofSky = twilight * 0.9f + new Vector3(0.6f, 0.65f, 0.8f);
        Vector4 ramp = globals.Vector(ReflectionRamp);

        Set(Fog, Vector3.LerpUnclamped(fog, glow, strength * 0.85f), 1f);
        Set(Twilight, twilight, strength);
        Set(Sunlight, Vector3.Scale(sun, ofSun), 1f);
        Set(Daylight, Vector3.Scale(tint, Vector3.LerpUnclamped(Vector3.One, ofSky, strength)), 1f);
        globals.Set(
            Reflections,
            new Vector4(ramp.X * hasMainLight, 1f + (ramp.Y - 1f) * hasMainLight, night * night * 0.7f, 0f)
        );

        void Set(int id, Vector3 color, float w) => globals.Set(id, new Vector4(color.X, color.Y, color.Z, w));
    }

    private static Vector3 Linear(Vector4 color) =>
        new(Maths.SrgbToLinear(color.X), Maths.SrgbToLinear(color.Y), Maths.SrgbToLinear(color.Z));
}
