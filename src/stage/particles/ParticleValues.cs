namespace Stage.Particles;

/// <summary>Further values of each particle in a buffer, such as its custom data.</summary>
internal abstract class ParticleValues
{
    /// <summary>False until a value is written. Until then there is no memory for them.</summary>
    public abstract bool IsUsed { get; }

    public abstract void Grow(int capacity);

    public abstract void Reset(int first, int count);

    public abstract void Move(int first, int to, int count);
}

/// <param name="buffer">The particles to which the values belong.</param>
/// <param name="perParticle">How many values each particle has.</param>
internal sealed class ParticleValues<T>(ParticleBuffer buffer, int perParticle = 1) : ParticleValues
{
    private T[] values = [];

    public override bool IsUsed => values.Length > 0;

    /// <summary>Changing the number of values resets them all.</summary>
    public int PerParticle
    {
        get => perParticle;
        set
        {
            if (value != perParticle)
                (perParticle, values) = (value, []);
        }
    }

    /// <summary>Returns a particle's values in order to change them.</summary>
    public Span<T> Edit(int particle)
    {
        if (!IsUsed)
            Grow(buffer.Capacity);
        return values.AsSpan(particle * perParticle, perParticle);
    }

    public T? Get(int particle, int index = 0) => IsUsed ? values[particle * perParticle + index] : default;

    public override void Grow(int capacity) => Array.Resize(ref values, capacity * perParticle);

    public override void Reset(int first, int count) => Array.Clear(values, first * perParticle, count * perParticle);

    public override void Move(int first, int to, int count) =>
        Array.Copy(values, first * perParticle, values, to * perParticle, count * perParticle);
}
