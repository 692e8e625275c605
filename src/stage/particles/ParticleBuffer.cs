using System.Runtime.CompilerServices;
using Simd = System.Numerics.Vector3;

namespace Stage.Particles;

/// <summary>The live particles of one system, oldest first, with the custom data that code has set for them.</summary>
internal sealed class ParticleBuffer
{
    private Particle[] particles = [];

    /// <summary>Two vectors per particle. It stays empty until code sets custom data.</summary>
    private Vector4[] customData = [];
    private (Bounds Positions, float Size, float Speed)? extents;

    public int Count { get; private set; }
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
            if (customData.Length > 0)
                Array.Resize(ref customData, particles.Length * 2);
        }
        if (count > Count && customData.Length > 0)
            Array.Clear(customData, Count * 2, (count - Count) * 2);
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
                if (customData.Length > 0)
                    Array.Copy(customData, first * 2, customData, kept * 2, (i - first) * 2);
            }
            kept += i - first;
            i++;
        }
        Count = kept;
    }

    public Vector4 GetCustomData(int index, ParticleStream stream) =>
        customData.Length == 0 ? default : customData[Slot(index, stream)];

    public void SetCustomData(int index, ParticleStream stream, Vector4 value)
    {
        Array.Resize(ref customData, particles.Length * 2);
        customData[Slot(index, stream)] = value;
    }

    private static int Slot(int index, ParticleStream stream) => index * 2 + (stream == ParticleStream.Custom1 ? 0 : 1);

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
