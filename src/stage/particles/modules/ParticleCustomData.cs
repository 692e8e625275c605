using Stage.Particles;

namespace Stage;

public enum ParticleStream
{
    Custom1,
    Custom2,
}

/// <summary>
/// Two extra vectors per particle, for code and shaders to interpret. Each stream has up to four components, which are
/// evaluated over the particle's life.
/// </summary>
[Serializable]
public sealed class ParticleCustomData
{
    public bool Enabled { get; set; } = true;
    public ParticleAmount[] Custom1
    {
        get;
        set => field = value ?? [];
    } = [];
    public ParticleAmount[] Custom2
    {
        get;
        set => field = value ?? [];
    } = [];

    /// <summary>Returns one component of a stream; it is zero if it was never set.</summary>
    public ParticleAmount GetVector(ParticleStream stream, int component) => Of(stream).ElementAtOrDefault(component);

    public void SetVector(ParticleStream stream, int component, ParticleAmount value)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan((uint)component, 3u, nameof(component));
        ParticleAmount[] components = Of(stream);
        Array.Resize(ref components, Math.Max(components.Length, component + 1));
        components[component] = value;
        if (stream == ParticleStream.Custom1)
            Custom1 = components;
        else
            Custom2 = components;
    }

    internal bool Defines(ParticleStream stream) => Enabled && Of(stream).Length > 0;

    internal Vector4 Evaluate(ParticleStream stream, float age, uint seed)
    {
        ParticleAmount[] components = Of(stream);
        RandomChannel first = RandomChannel.CustomData + (uint)stream * 4;
        float At(uint i) => i < components.Length ? components[i].For(age, seed, first + i) : 0f;
        return new(At(0), At(1), At(2), At(3));
    }

    private ParticleAmount[] Of(ParticleStream stream) => stream == ParticleStream.Custom1 ? Custom1 : Custom2;
}
