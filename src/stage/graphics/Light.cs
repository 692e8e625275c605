namespace Stage;

public enum LightType { Spot, Directional, Point, Area }
public enum LightShadows { None, Hard, Soft }

/// <summary>Lights surfaces. Of the directional ones the brightest is the sun, which alone casts shadows.</summary>
public sealed class Light : Behaviour
{
    public LightType Type { get; set; } = LightType.Point;
    /// <summary>As authored; shaders get it linear.</summary>
    public Color Color { get; set; } = Color.White;
    public float Intensity { get; set; } = 1f;
    public float Range { get; set; } = 10f;
    /// <summary>The whole cone of a spot, in degrees.</summary>
    public float SpotAngle { get; set; } = 30f;
    public LightShadows Shadows { get; set; }
    public float ShadowStrength { get; set; } = 1f;
    public float ShadowBias { get; set; } = 0.05f;
    public int CullingMask { get; set; } = -1;

    internal bool StretchesWithScale => Node.LocalScale != Vector3.One && GetComponent<LightScaleFlag>() != null;

    private protected override void Joined() => StageHost.Current.Graphics.Lights.Add(this);
    private protected override void Left() => StageHost.Current.Graphics.Lights.Remove(this);
}

/// <summary>Lets the scale of a point or spot light's object stretch what it lights.</summary>
public sealed class LightScaleFlag : ScriptComponent;
