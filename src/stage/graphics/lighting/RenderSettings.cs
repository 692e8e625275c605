using Stage.Graphics;

namespace Stage;

public enum AmbientMode
{
    Trilight = 1,
    Flat = 3,
}

/// <summary>
/// The ambient light, skybox and fog. A scene supplies its own through a <see cref="SceneLighting"/> component.
/// </summary>
public static class RenderSettings
{
    private static LightingState State => StageHost.Current.Graphics.Lighting;

    /// <summary>The skybox material. Null means the standard sky.</summary>
    public static SceneMaterial? Skybox
    {
        get => State.Sky;
        set => State.Sky = value;
    }

    /// <summary>
    /// The light that casts shadows and appears in the sky. Null means the brightest directional light.
    /// </summary>
    public static Light? Sun
    {
        get => State.Sun;
        set => State.Sun = value;
    }

    public static AmbientMode AmbientMode
    {
        get => State.Ambient;
        set => State.Ambient = value;
    }
    public static Color AmbientSkyColor
    {
        get => State.Above;
        set => State.Above = value;
    }
    public static Color AmbientEquatorColor
    {
        get => State.Around;
        set => State.Around = value;
    }
    public static Color AmbientGroundColor
    {
        get => State.Below;
        set => State.Below = value;
    }

    /// <summary>The ambient colour in flat mode.</summary>
    public static Color AmbientLight
    {
        get => State.Above;
        set => State.Above = value;
    }
    public static float AmbientIntensity
    {
        get => State.AmbientIntensity;
        set => State.AmbientIntensity = value;
    }
    public static float ReflectionIntensity
    {
        get => State.ReflectionIntensity;
        set => State.ReflectionIntensity = value;
    }

    /// <summary>
    /// What smooth surfaces and water mirror, in place of the ambient colours: a cube, or a panorama of all directions,
    /// twice as wide as high, with the front in its middle. With mipmaps, rougher surfaces mirror it blurred.
    /// </summary>
    public static Texture? ReflectionPicture
    {
        get => State.ReflectionPicture;
        set => State.ReflectionPicture = value;
    }

    /// <summary>
    /// The sunlight that shadows let through. With black, only the ambient light and lamps shine there.
    /// </summary>
    public static Color ShadowColor
    {
        get => State.ShadowColor;
        set => State.ShadowColor = value;
    }

    /// <summary>The strength of the glow around the sun in the sky.</summary>
    public static float HaloStrength
    {
        get => State.HaloStrength;
        set => State.HaloStrength = value;
    }

    public static bool Fog
    {
        get => State.Fog;
        set
        {
            State.Fog = value;
            State.ApplyFog();
        }
    }
    public static Color FogColor
    {
        get => State.FogColor;
        set
        {
            State.FogColor = value;
            State.ApplyFog();
        }
    }
    public static float FogStartDistance
    {
        get => State.FogStart;
        set
        {
            State.FogStart = value;
            State.ApplyFog();
        }
    }
    public static float FogEndDistance
    {
        get => State.FogEnd;
        set
        {
            State.FogEnd = value;
            State.ApplyFog();
        }
    }

    /// <summary>
    /// If positive, fog thickens exponentially with the square of this density and of the distance, instead of evenly
    /// between the start and the end.
    /// </summary>
    public static float FogDensity
    {
        get => State.FogDensity;
        set
        {
            State.FogDensity = value;
            State.ApplyFog();
        }
    }

    public static Texture2D[] Lightmaps
    {
        get => State.Lightmaps;
        set => State.Lightmaps = value ?? [];
    }
}

/// <summary>One set of ambient light, sky and fog settings.</summary>
internal sealed class LightingState
{
    public SceneMaterial? Sky;
    public Light? Sun;
    public AmbientMode Ambient = AmbientMode.Trilight;
    public Color Above = new(0.64f, 0.73f, 0.85f);
    public Color Around = new(0.60f, 0.64f, 0.67f);
    public Color Below = new(0.42f, 0.40f, 0.35f);
    public float AmbientIntensity = 1f;
    public float ReflectionIntensity = 1f;
    public Texture? ReflectionPicture;
    public Color ShadowColor = Color.Black;
    public float HaloStrength = 1f;
    public bool Fog;
    public Color FogColor = Color.Gray;
    public float FogStart;
    public float FogEnd = 300f;
    public float FogDensity;
    public Texture2D[] Lightmaps = [];

    /// <summary>
    /// Sets the global fog values. The client's fog component sets the same ones; the last write wins.
    /// </summary>
    public void ApplyFog()
    {
        // Shaders let through 2 to the power of minus the square of (distance * scale + shift).
        float scale = 2f / MathF.Max(FogEnd - FogStart, 1f);
        Vector4 linear = new(-scale, 0, FogStart * scale, 0);
        Vector4 exponential = new(-FogDensity * MathF.Sqrt(1f / MathF.Log(2f)), 0, 0, 0);
        Shader.SetGlobalVector(
            "_GlobalFogParams",
            !Fog ? default
                : FogDensity > 0f ? exponential
                : linear
        );
        Shader.SetGlobalColor("_GlobalFogColor", Fog ? FogColor : Color.Black);
    }
}
