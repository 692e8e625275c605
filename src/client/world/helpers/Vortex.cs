/// <summary>Swirls the particles of this object's particle system around an axis through its origin.</summary>
public class Vortex : ScriptComponent
{
    public Vector3 direction = Vector3.Forward;
    public float strength = 1f;
    public bool useCurve;

    /// <summary>Scales the strength over a particle's age, from 0 to 1.</summary>
    public AnimationCurve? vortexOverLifetime;

    private ParticleSystem? system;
    private Particle[] particles = [];

    protected override void WhenStarted() => system = GetComponent<ParticleSystem>();

    protected override void EachLateFrame()
    {
        // A strength of 0 leaves the velocities alone, whereas any other value replaces their part
        // across the axis.
        if (system == null || !system.IsPlaying || strength == 0f)
            return;
        // At least doubles the array, so that a slowly rising count does not allocate in each
        // frame.
        if (particles.Length < system.ParticleCount)
            particles = new Particle[Math.Max(system.ParticleCount, particles.Length * 2)];
        int count = system.GetParticles(particles);
        Vector3 axis = direction.Normalized;
        foreach (ref Particle particle in particles.AsSpan(0, count))
        {
            float radius = particle.Position.Length;
            // A particle at the origin has no direction to swirl in, and the division below needs
            // a radius above 0.
            if (radius == 0f)
                continue;
            // If useCurve is set without a curve, the swirl is 0.
            float speed = strength * radius * (useCurve ? vortexOverLifetime?.Evaluate(particle.Age) ?? 0f : 1f);
            Vector3 around = Vector3.Cross(particle.Position / radius, axis).Normalized;
            // Only the motion along the axis is kept: with axis (0, 0, 1), strength 2 and no
            // curve, a particle at (3, 0, 0) with velocity (1, 2, 3) gets (0, -6, 3).
            particle.Velocity = axis * Vector3.Dot(axis, particle.Velocity) + around * speed;
        }
        system.SetParticles(particles, count);
    }
}
