using Stage.Graphics;

namespace Stage.Particles;

/// <summary>The way that one particle has made.</summary>
internal sealed class ParticleTrail
{
    /// <summary>Oldest first, in the simulation space. The last one is where the particle is.</summary>
    public readonly List<(Vector3 Position, double Time)> Points = new(16);
    public Color32 Color;
    public float Size;
    public float Lifetime;
}

/// <summary>The trails of one system's particles. Those whose particle is gone stay until they have faded.</summary>
internal sealed class TrailSet(ParticleSystem system)
{
    /// <summary>Limits the memory of trails that never fade.</summary>
    private const int MaxPoints = 500;

    private readonly List<ParticleTrail> trails = [];
    private readonly Stack<ParticleTrail> spare = [];
    private double now;

    public bool IsEmpty => trails.Count == 0;

    public void Clear() => trails.Clear();

    /// <param name="time">When the step ends, on the clock that <see cref="Expire"/> is given.</param>
    public void Run(in ParticleStep step, double time)
    {
        ParticleTrails settings = system.Trails;
        for (int i = 0; i < step.Particles.Length; i++)
        {
            ref readonly Particle particle = ref step.Particles[i];
            if (ParticleRandom.Of(particle.RandomSeed, RandomChannel.Trail) >= settings.Chance)
                continue;
            ref ParticleTrail? trail = ref system.Buffer.Trail.Edit(step.First + i)[0];
            trail ??= Begin(particle, step.From[i], time - step.Seconds);
            var points = trail.Points;
            if (Vector3.Distance(points[^2].Position, points[^1].Position) >= MathF.Max(settings.MinDistance, 1e-4f))
                points.Add(default);
            points[^1] = (particle.Position, time);
            trail.Color = system.ColorOf(particle);
            if (particle.RemainingLifetime <= 0f && settings.DiesWithParticle)
                trail.Lifetime = 0f;
        }
    }

    /// <summary>Drops points that are too old, and the trails that have none left.</summary>
    public void Expire(double time)
    {
        now = time;
        for (int i = trails.Count - 1; i >= 0; i--)
        {
            var points = trails[i].Points;
            double limit = now - trails[i].Lifetime;
            int expired = Math.Max(0, points.Count - MaxPoints);
            while (expired + 2 < points.Count && points[expired + 1].Time <= limit)
                expired++;
            points.RemoveRange(0, expired);
            if (points[^1].Time > limit)
            {
                // The end moves along its segment, so that the trail shrinks smoothly.
                var ((from, start), (to, end)) = (points[0], points[1]);
                if (start < limit)
                    points[0] = (Vector3.Lerp(from, to, (float)((limit - start) / (end - start))), limit);
                continue;
            }
            spare.Push(trails[i]);
            trails.RemoveAt(i);
        }
    }

    /// <summary>Returns the box around all trails in the simulation space, and their greatest width.</summary>
    public (Bounds Points, float Width) Measure()
    {
        var (min, max, size) = (trails[0].Points[0].Position, trails[0].Points[0].Position, 0f);
        foreach (ParticleTrail trail in trails)
        {
            size = MathF.Max(size, MathF.Abs(trail.Size));
            foreach (var (position, _) in trail.Points)
                (min, max) = (Vector3.Min(min, position), Vector3.Max(max, position));
        }
        return (Bounds.MinMax(min, max), size * system.Trails.Width.Peak);
    }

    public void Build(DynamicGeometry geometry, Camera? camera)
    {
        EmitterFrame frame = new(system);
        foreach (ParticleTrail trail in trails)
            Build(trail, geometry, frame, camera);
    }

    private ParticleTrail Begin(in Particle particle, Vector3 from, double time)
    {
        if (!spare.TryPop(out ParticleTrail? trail))
            trail = new();
        trail.Points.Clear();
        trail.Points.Add((from, time));
        trail.Points.Add((from, time));
        trail.Size = particle.StartSize.X;
        trail.Lifetime = system.Trails.Lifetime.Pick(particle.RandomSeed, RandomChannel.TrailLifetime);
        if (trails.Count >= system.Main.MaxParticles * 2)
            trails.RemoveAt(0);
        trails.Add(trail);
        return trail;
    }

    private void Build(ParticleTrail trail, DynamicGeometry geometry, in EmitterFrame frame, Camera? camera)
    {
        ParticleTrails settings = system.Trails;
        var points = trail.Points;
        float length = 0f;
        for (int i = 1; i < points.Count; i++)
            length += Vector3.Distance(points[i - 1].Position, points[i].Position);
        if (!(length > 0f && trail.Lifetime > 0f))
            return;
        Ribbon ribbon = new(geometry);
        float size = trail.Size * frame.SizeScale.X;
        float behind = 0f;
        for (int i = points.Count - 1; i >= 0; i--)
        {
            var (position, time) = points[i];
            Vector3 after = points[Math.Min(i + 1, points.Count - 1)].Position;
            if (i < points.Count - 1)
                behind += Vector3.Distance(after, position);
            Vector3 direction = frame.SimulationToWorld.MultiplyVector(after - points[Math.Max(i - 1, 0)].Position);
            Vector3 world = frame.SimulationToWorld.MultiplyPoint3x4(position);

            // Age counts as well as distance, so that a trail also fades once its particle rests or is gone.
            float fraction = MathF.Max(behind / length, Maths.Clamp01((float)(now - time) / trail.Lifetime));
            Color32 color = settings.Color is { } gradient
                ? ParticleMesher.Multiply(trail.Color, gradient.Evaluate(fraction))
                : trail.Color;
            Vector3 across = Ribbon.Across(world, direction, camera);
            ribbon.Add(world, across * (size * settings.Width.Evaluate(fraction)), color, fraction);
        }
    }
}
