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

/// <summary>Where recorded steps run while a light's shadows are drawn; the shadow map is bound.</summary>
public enum LightStep
{
    BeforeShadowMap,
    AfterShadowMap,
}

/// <summary>
/// Lights surfaces. Of the directional ones the brightest is the sun, which alone casts shadows. Areas and discs shine
/// only in lightmaps that were made with them.
/// </summary>
public sealed class Light : Behaviour
{
    public LightType Type { get; set; } = LightType.Point;

    /// <summary>As authored; shaders get it linear.</summary>
    public Color Color { get; set; } = Color.White;
    public float Intensity { get; set; } = 1f;
    public float Range { get; set; } = 10f;

    /// <summary>The whole cone of a spot, in degrees.</summary>
    public float SpotAngle { get; set; } = 30f;

    /// <summary>The part of the cone that has the full light; four fifths until it is set.</summary>
    public float InnerSpotAngle
    {
        get => field < 0f ? SpotAngle * 0.8f : field;
        set;
    } = -1f;

    /// <summary>The layers that it shines on.</summary>
    public int CullingMask { get; set; } = -1;

    public LightShadows Shadows { get; set; }
    public float ShadowStrength { get; set; } = 1f;

    /// <summary>
    /// A surface looks for its shadow this far towards the light, in pixels of the shadow map, so that it does not
    /// shade itself.
    /// </summary>
    public float ShadowBias { get; set; } = 0.5f;

    /// <summary>The same along its normal, where the light grazes it.</summary>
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

/// <summary>Lets the scale of a point or spot light's object stretch what it lights.</summary>
public sealed class LightScaleFlag : ScriptComponent;
