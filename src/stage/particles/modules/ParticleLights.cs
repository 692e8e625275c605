namespace Stage;

/// <summary>
/// Lights that fly with particles. Each is a copy of one light, whose intensity follows the particle's opacity.
/// </summary>
[Serializable]
public sealed class ParticleLights
{
    public bool Enabled { get; set; } = true;

    /// <summary>The light to copy. It can be disabled or on an inactive object.</summary>
    public Light? Light { get; set; }

    /// <summary>The fraction of the particles that carry a light.</summary>
    public float Chance { get; set; } = 1f;

    /// <summary>How many lights there are at most. Particles born meanwhile stay without one.</summary>
    public int MaxLights
    {
        get;
        set => field = Math.Clamp(value, 0, 64);
    } = 4;

    /// <summary>Multiplies the light's colour by the particle's.</summary>
    public bool UsesColor { get; set; } = true;

    /// <summary>Multiplies the light's range by the particle's start size.</summary>
    public bool UsesSize { get; set; }
}
