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

    /// <summary>The mask of the layers that it lights.</summary>
    public int CullingMask { get; set; } = -1;

    public LightShadows Shadows { get; set; }
    public float ShadowStrength { get; set; } = 1f;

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

    internal bool StretchesWithScale => Node.LocalScale != Vector3.One && GetComponent<LightScaleFlag>() != null;

    private protected override void Joined() => StageHost.Current.Graphics.Lights.Add(this);

    private protected override void Left() => StageHost.Current.Graphics.Lights.Remove(this);
}
