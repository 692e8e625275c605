using System.Runtime.CompilerServices;
using Simd = System.Numerics.Vector3;

namespace Stage.Particles;

/// <summary>The live particles of one system, oldest first, with further values for those modules that need them.</summary>
internal sealed class ParticleBuffer
{
    private readonly ParticleValues[] further;
    private Particle[] particles = [];
    private (Bounds Positions, float Size, float Speed)? extents;

    public ParticleBuffer()
    {
        (CustomData, Due, Inside, Trail, Lit) = (new(this, 2), new(this), new(this), new(this), new(this));
        further = [CustomData, Due, Inside, Trail, Lit];
    }

    /// <summary>The two vectors that code has set for each particle.</summary>
    public ParticleValues<Vector4> CustomData { get; }

    /// <summary>For each sub-emitter, the fraction of a particle that its rates have accumulated so far.</summary>
    public ParticleValues<float> Due { get; }

    /// <summary>The trigger that each particle is in.</summary>
    public ParticleValues<Collider?> Inside { get; }

    public ParticleValues<ParticleTrail?> Trail { get; }

    /// <summary>Whether each particle carries a light, or null before that is decided.</summary>
    public ParticleValues<bool?> Lit { get; }

    public int Count { get; private set; }
    public int Capacity => particles.Length;
    public ReadOnlySpan<Particle> Live => particles.AsSpan(0, Count);

    /// <summary>The box around the particles' positions, their largest start size and their highest speed.</summary>
    public (Bounds Positions, float Size, float Speed) Extents => extents ??= Measure();

    public Span<Particle> Edit()
    {
        extents = null;
        return particles.AsSpan(0, Count);
    }

    /// <summary>Changes the number of particles. The caller must write any that were added.</summary>
    public Span<Particle> Resize(int count)
    {
        if (count > particles.Length)
        {
            Array.Resize(ref particles, Math.Max(count, Math.Max(16, particles.Length * 2)));
            foreach (ParticleValues values in further)
                if (values.IsUsed)
                    values.Grow(particles.Length);
        }
        if (count > Count)
            foreach (ParticleValues values in further)
                if (values.IsUsed)
                    values.Reset(Count, count - Count);
        Count = count;
        return Edit();
    }

    public void Add(in Particle particle) => Resize(Count + 1)[^1] = particle;

    /// <summary>Removes the particles whose lifetime is over, and keeps the order of the others.</summary>
    public void RemoveDead()
    {
        Span<Particle> all = Edit();
        int kept = 0;
        for (int i = 0; i < all.Length; )
        {
            int first = i;
            while (i < all.Length && all[i].RemainingLifetime > 0f)
                i++;
            if (first != kept && i > first)
            {
                all[first..i].CopyTo(all[kept..]);
                foreach (ParticleValues values in further)
                    if (values.IsUsed)
                        values.Move(first, kept, i - first);
            }
            kept += i - first;
            i++;
        }
        Count = kept;
    }

    private (Bounds, float, float) Measure()
    {
        static Simd Wide(in Vector3 v) => Unsafe.BitCast<Vector3, Simd>(v);
        Simd min = Count == 0 ? default : Wide(particles[0].Position);
        Simd max = min;
        Simd size = default;
        Simd speed = default;
        foreach (ref readonly Particle particle in Live)
        {
            min = Simd.MinNative(min, Wide(particle.Position));
            max = Simd.MaxNative(max, Wide(particle.Position));
            size = Simd.MaxNative(size, Simd.Abs(Wide(particle.StartSize)));
            speed = Simd.MaxNative(speed, Simd.Abs(Wide(particle.Velocity)));
        }
        Bounds positions = Bounds.MinMax(new(min.X, min.Y, min.Z), new(max.X, max.Y, max.Z));
        return (positions, MathF.Max(size.X, MathF.Max(size.Y, size.Z)), speed.Length());
    }
}
