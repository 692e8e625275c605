namespace Stage;

public enum LightType
{
    Spot,
    Directional,
    Point,
    Area,
    Rectangle = Area,
    Disc,
}

public enum LightShadows
{
    None,
    Hard,
    Soft,
}

/// <summary>The points at which a light's command buffers run. The shadow map is bound at both.</summary>
public enum LightStep
{
    BeforeShadowMap,
    AfterShadowMap,
}

/// <summary>
/// A light source. The brightest directional light is the sun, the only light that casts shadows; further ones light
/// everything on their layers. Area and disc lights have no real-time effect; they only show in baked lightmaps.
/// </summary>
public sealed class Light : Behaviour
{
    public LightType Type { get; set; } = LightType.Point;

    /// <summary>The colour in sRGB. Shaders receive it linear.</summary>
    public Color Color { get; set; } = Color.White;

    /// <summary>
    /// Tints the colour like a glowing body of this temperature, in kelvin: 1900 is a candle, 6500 is white and 10000 a
    /// clear sky. 0 means no tint.
    /// </summary>
    public float ColorTemperature { get; set; }
    public float Intensity { get; set; } = 1f;
    public float Range { get; set; } = 10f;

    /// <summary>The full cone angle of a spot light, in degrees.</summary>
    public float SpotAngle { get; set; } = 30f;

    /// <summary>
    /// The cone angle within which the light has full intensity. It defaults to 80% of the spot angle.
    /// </summary>
    public float InnerSpotAngle
    {
        get => field < 0f ? SpotAngle * 0.8f : field;
        set;
    } = -1f;

    /// <summary>
    /// What a spot light projects, as wide as its cone, or a directional light again and again. It dims and tints the
    /// light. At most 16 pictures are projected at a time.
    /// </summary>
    public Texture? Picture { get; set; }

    /// <summary>How large a directional light's picture falls on the scene, in units.</summary>
    public float PictureSize { get; set; } = 10f;

    /// <summary>The mask of the layers that it lights.</summary>
    public int CullingMask { get; set; } = -1;

    /// <summary>
    /// Of the lights that reach an object, those of the highest priority shine on it if there are more than the quality
    /// allows. Among equals, the nearest to the camera do.
    /// </summary>
    public int Priority { get; set; }

    public LightShadows Shadows { get; set; }
    public float ShadowStrength { get; set; } = 1f;

    /// <summary>Pixels along each side of this light's shadow map. 0 means as the quality settings say.</summary>
    public int ShadowResolution
    {
        get;
        set => field = value <= 0 ? 0 : Math.Clamp(value, 64, 8192);
    }

    /// <summary>The depth bias towards the light, in shadow map texels. It prevents shadow acne.</summary>
    public float ShadowBias { get; set; } = 0.5f;

    /// <summary>The bias along the surface normal, in shadow map texels. It matters at grazing angles.</summary>
    public float ShadowNormalBias { get; set; } = 1f;

    internal StepBuffers<LightStep> Buffers { get; } = new();
    public int CommandBufferCount => Buffers.Count;

    public void AddCommandBuffer(LightStep at, CommandBuffer buffer) => Buffers.Add(at, buffer);

    public void RemoveCommandBuffer(LightStep at, CommandBuffer buffer) => Buffers.Remove(at, buffer);

    public CommandBuffer[] GetCommandBuffers(LightStep at) => Buffers.At(at);

    public void RemoveAllCommandBuffers() => Buffers.Clear();

    /// <summary>The linear colour that shaders get.</summary>
    internal Vector4 Strength
    {
        get
        {
            Color color = Color.Linear * Intensity;
            Vector3 tint = ColorTemperature > 0f ? GlowAt(ColorTemperature) : Vector3.One;
            return new(color.R * tint.X, color.G * tint.Y, color.B * tint.Z, 1);
        }
    }

    /// <summary>Returns the linear colour of a glowing body, whose brightest part is 1.</summary>
    private static Vector3 GlowAt(float kelvin)
    {
        // An approximation of the curve of black bodies in the CIE 1960 colour space, which holds from 1000 to 15000.
        float t = Math.Clamp(kelvin, 1000f, 15000f);
        float u =
            (0.860117757f + t * (1.54118254e-4f + t * 1.28641212e-7f))
            / (1f + t * (8.42420235e-4f + t * 7.08145163e-7f));
        float v =
            (0.317398726f + t * (4.22806245e-5f + t * 4.20481691e-8f))
            / (1f - t * (2.89741816e-5f - t * 1.61456053e-7f));
        // The same in the colour space XYZ, for the brightness 1.
        float x = 1.5f * u / v;
        float z = (2f - 0.5f * u) / v - 5f;
        Vector3 color = new(
            3.2406f * x - 1.5372f - 0.4986f * z,
            -0.9689f * x + 1.8758f + 0.0415f * z,
            0.0557f * x - 0.2040f + 1.0570f * z
        );
        color = Vector3.Max(color, Vector3.Zero);
        return color / MathF.Max(color.X, MathF.Max(color.Y, color.Z));
    }

    internal bool StretchesWithScale => Node.LocalScale != Vector3.One && GetComponent<LightScaleFlag>() != null;

    private protected override void Joined() => StageHost.Current.Graphics.Lights.Add(this);

    private protected override void Left() => StageHost.Current.Graphics.Lights.Remove(this);
}
