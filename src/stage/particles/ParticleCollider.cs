using Stage.Collisions;

namespace Stage.Particles;

/// <summary>
/// Lets the particles of one system collide with the scene. Each is a small sphere that follows a ray, which is exact on
/// flat surfaces and many times faster than a sweep.
/// </summary>
internal sealed class ParticleCollider(ParticleSystem system)
{
    /// <summary>With more colliders around, each ray walks the scene's tree instead of trying them all.</summary>
    private const int FewColliders = 12;

    /// <summary>How often one particle can bounce in a step. It stays where the last one happens.</summary>
    private const int MostBounces = 3;

    /// <summary>A smaller particle could fall through the surface that it rests on, by rounding.</summary>
    private const float SmallestRadius = 1e-3f;

    /// <summary>How many radii the ray goes on, so that a particle that sinks in at a flat angle is noticed.</summary>
    private const float Ahead = 8f;

    /// <summary>Sliding for a second takes as much speed as this many hits.</summary>
    private const float SlidesPerSecond = 10f;

    private CollisionScene scene = null!;
    private QueryFilter filter;
    private int colliderCount;

    public void Run(in ParticleStep step)
    {
        ParticleCollision settings = system.Collision;
        (scene, filter) = (StageHost.Current.Physics.Scene, new(settings.Layers, false));
        Vector3 scales = Vector3.Max(step.Frame.SizeScale, -step.Frame.SizeScale);
        float radiusScale = 0.5f * settings.RadiusScale * MathF.Max(scales.X, MathF.Max(scales.Y, scales.Z));
        float largest = SmallestRadius;
        foreach (ref readonly Particle particle in step.Particles)
            largest = MathF.Max(largest, RadiusOf(particle, radiusScale));
        Bounds reach = step.Reach(largest * Ahead);
        Span<ColliderProxy> near = reach.InRange() ? scene.FindCandidates(new(reach), filter) : [];
        colliderCount = near.Length;
        if (colliderCount == 0)
            return;
        for (int i = 0; i < step.Particles.Length; i++)
            if (step.Particles[i].StartLifetime > 0f)
                Move(step, i, MathF.Max(RadiusOf(step.Particles[i], radiusScale), SmallestRadius), near);
    }

    private static float RadiusOf(in Particle particle, float scale) =>
        MathF.Max(MathF.Abs(particle.StartSize.X), MathF.Abs(particle.StartSize.Y)) * scale;

    /// <summary>Sends a particle along the way that it has made in the step, and bends that where it hits.</summary>
    private void Move(in ParticleStep step, int index, float radius, Span<ColliderProxy> near)
    {
        ref Particle particle = ref step.Particles[index];
        Vector3 from = step.Frame.SimulationToWorld.MultiplyPoint3x4(step.From[index]);
        Vector3 to = step.Frame.SimulationToWorld.MultiplyPoint3x4(particle.Position);
        float left = step.Seconds;
        for (int bounces = 0; FindHit(from, to, radius, near, out RaycastHit hit, out float share); bounces++)
        {
            left *= 1f - share;
            if (particle.RemainingLifetime + left <= 0f)
                return; // it died on the way
            Vector3 at = Vector3.Lerp(from, to, share);
            float gap = Vector3.Dot(from - hit.Point, hit.Normal) - radius;
            at += hit.Normal * MathF.Max(0f, radius - Vector3.Dot(at - hit.Point, hit.Normal));
            Vector3 velocity = Respond(step, ref particle, hit, gap, left);
            (from, to) = (at, bounces + 1 < MostBounces ? at + velocity * left : at);
            particle.Position = step.Frame.WorldToSimulation.MultiplyPoint3x4(to);
            if (particle.RemainingLifetime + left > 0f)
                continue;
            // What starts at its death starts here.
            step.From[index] = particle.Position = step.Frame.WorldToSimulation.MultiplyPoint3x4(at);
            return;
        }
    }

    /// <summary>Changes a particle as a hit does, and returns its new velocity in world space.</summary>
    /// <param name="gap">How far from the surface its way began.</param>
    /// <param name="left">The seconds of the step that come after the hit.</param>
    private Vector3 Respond(in ParticleStep step, ref Particle particle, in RaycastHit hit, float gap, float left)
    {
        ParticleCollision settings = system.Collision;
        float Pick(in ParticleAmount amount, RandomChannel channel, in Particle of) =>
            amount.For(of.Age, of.RandomSeed, channel);

        Vector3 velocity = step.Frame.SimulationToWorld.MultiplyVector(particle.Velocity);
        float towards = MathF.Max(0f, -Vector3.Dot(velocity, hit.Normal));
        Vector3 along = velocity + hit.Normal * towards;

        // A particle that rests is pressed onto the ground again in every step. Those are no hits.
        float weight = MathF.Abs(ParticleSimulation.EarthGravity * system.Main.Gravity) * step.Seconds * 2f;
        bool isHit = gap > 1e-3f && (towards > weight || towards == 0f);
        float bounce = isHit ? Pick(settings.Bounce, RandomChannel.Bounce, particle) : 0f;
        float kept = Maths.Clamp01(1f - Pick(settings.Friction, RandomChannel.Friction, particle));
        if (!isHit)
            kept = MathF.Pow(kept, step.Seconds * SlidesPerSecond);
        velocity = along * kept + hit.Normal * (towards * bounce);
        particle.Velocity = step.Frame.WorldToSimulation.MultiplyVector(velocity);
        if (velocity.Length < settings.MinSpeed)
            particle.RemainingLifetime = -left;
        if (!isHit)
            return velocity;
        float loss = Pick(settings.LifetimeLoss, RandomChannel.LifetimeLoss, particle) * particle.StartLifetime;
        particle.RemainingLifetime = MathF.Max(particle.RemainingLifetime - loss, -left);
        system.Report(ParticleContactKind.Hit, hit.Collider, particle, hit.Point, hit.Normal);
        system.SubEmission.Start(SubEmitterStart.Hit, particle, hit.Point, velocity, step.Later + left);
        return velocity;
    }

    /// <summary>Finds where a sphere first touches a surface, as a fraction of its way.</summary>
    private bool FindHit(
        Vector3 from,
        Vector3 to,
        float radius,
        Span<ColliderProxy> near,
        out RaycastHit hit,
        out float share
    )
    {
        (hit, share) = (default, 0f);
        float length = Vector3.Distance(from, to);
        if (!(length > 1e-7f))
            return false;
        Cast cast = Cast.Of(new Ray(from, to - from), length + radius * Ahead);
        if (colliderCount > FewColliders)
            scene.Cast(cast, filter, out hit);
        else
        {
            SweptBox volume = cast.Volume;
            foreach (ColliderProxy proxy in near)
                if (volume.Touches(proxy.Bounds.Min, proxy.Bounds.Max) && scene.Cast(cast, proxy, out RaycastHit next))
                    (hit, cast) = (next, cast with { Length = next.Distance });
        }
        if (hit.Collider == null)
            return false;
        float steepness = -Vector3.Dot(cast.Direction, hit.Normal);
        share = MathF.Max(0f, (hit.Distance - radius / steepness) / length);
        return steepness > 0f && share <= 1f;
    }
}
