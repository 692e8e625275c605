namespace Stage.Particles;

/// <summary>Emits and moves the particles of one system. The system decides when, and for how long.</summary>
internal sealed class ParticleSimulation(ParticleSystem system)
{
    private const float EarthGravity = 9.81f;
    private const float MinBurstInterval = 0.01f;

    /// <summary>Limits the work for huge time steps. Any more time than this is dropped.</summary>
    private const float MaxSeconds = 3600f;

    private ParticleRandom random;
    private EmitterFrame frame;
    private float delay;
    private double elapsed;

    /// <summary>The fraction of a particle that the emission rates have accumulated so far.</summary>
    private float pending;

    /// <summary>
    /// Where the emitter was after the last advance. It is null until then, so no jump counts as travel.
    /// </summary>
    private Vector3? lastPosition;
    private Vector3 emitterVelocity;

    public ParticleBuffer Particles { get; } = new();
    public bool IsEmitting { get; set; }

    /// <summary>The seconds since the current cycle began.</summary>
    public float Time { get; set; }

    public void Seed(uint seed) => random = new(seed);

    public void Restart()
    {
        IsEmitting = true;
        Time = 0f;
        elapsed = 0;
        pending = 0f;
        lastPosition = null;
        delay = system.Main.Delay.Evaluate(0f, random.Next());
    }

    /// <summary>Makes the next advance ignore how far the emitter has moved since the last.</summary>
    public void ForgetPosition() => lastPosition = null;

    /// <summary>
    /// Advances in equal steps no longer than the maximum particle step, unless that would take too many.
    /// </summary>
    public void Advance(float seconds, int maxSteps)
    {
        Vector3 position = system.Node.Position;
        Vector3 travel = position - (lastPosition ?? position);
        lastPosition = position;
        if (!(seconds > 0f))
            return;
        seconds = MathF.Min(seconds, MaxSeconds);
        emitterVelocity = travel / seconds;
        frame = new(system);
        int steps = Math.Clamp((int)MathF.Ceiling(seconds / Stage.Time.MaximumParticleDelta), 1, maxSteps);
        float step = seconds / steps;
        for (int left = steps - 1; left >= 0 && (IsEmitting || Particles.Count > 0); left--)
        {
            elapsed += step;
            Move(Particles.Edit(), step);
            Particles.RemoveDead();
            if (IsEmitting)
                RunEmission(step, left * step);
        }
    }

    public void Emit(int count)
    {
        frame = new(system);
        Spawn(count, 0f, 0f, 0f);
    }

    /// <param name="later">The seconds by which the rest of this advance goes beyond this step.</param>
    private void RunEmission(float step, float later)
    {
        if (delay > 0f)
        {
            float waited = MathF.Min(delay, step);
            delay -= waited;
            step -= waited;
        }
        ParticleMain main = system.Main;
        // A step is cut at each end of a cycle, so that bursts fire once in every cycle.
        while (step > 0f && IsEmitting)
        {
            float rest = MathF.Max(0f, main.Duration - Time);
            bool endsCycle = step >= rest;
            float span = endsCycle ? rest : step;
            float end = endsCycle ? main.Duration : Time + span;
            step -= span;
            if (system.Emission.Enabled)
            {
                EmitByRate(span, step, later);
                EmitBursts(end, step, later);
            }
            Time = endsCycle && main.Loop ? 0f : end;
            IsEmitting = main.Loop || !endsCycle;
        }
    }

    /// <summary>Spreads the births over the span, so that a stream looks even at any frame rate.</summary>
    private void EmitByRate(float span, float age, float later)
    {
        ParticleEmission emission = system.Emission;
        float phase = Time / system.Main.Duration;
        float rate =
            emission.Rate.Evaluate(phase, random.Next())
            + emission.RateOverDistance.Evaluate(phase, random.Next()) * emitterVelocity.Length;
        if (!(rate > 0f && float.IsFinite(rate * span)))
            return;
        pending += rate * span;
        int count = (int)pending;
        pending -= MathF.Floor(pending);
        Spawn(count, age + pending / rate, 1f / rate, later);
    }

    private void EmitBursts(float end, float age, float later)
    {
        foreach (ref readonly ParticleBurst burst in system.Emission.Bursts.AsSpan())
        {
            float interval = MathF.Max(burst.Interval, MinBurstInterval);
            int first = (int)MathF.Max(0f, MathF.Floor((Time - burst.Time) / interval));
            int last = Math.Min(Math.Max(0, burst.Repeats), (int)MathF.Ceiling((end - burst.Time) / interval));
            for (long i = first; i <= last; i++)
            {
                float at = burst.Time + i * interval;
                if (!(at >= Time && at < end))
                    continue;
                float count = burst.Count.Evaluate(at / system.Main.Duration, random.Next());
                Spawn((int)MathF.Round(count), age + end - at, 0f, later);
            }
        }
    }

    /// <param name="age">How many seconds ago the youngest of them was born.</param>
    /// <param name="spacing">The seconds between their births.</param>
    private void Spawn(int count, float age, float spacing, float later)
    {
        count = Math.Max(0, Math.Min(count, system.Main.MaxParticles - Particles.Count));
        for (int i = count - 1; i >= 0; i--)
        {
            float lived = age + i * spacing;
            Particle particle = NewParticle();
            if (system.Main.Space == ParticleSpace.World)
            {
                particle.Position -= emitterVelocity * (lived + later);
                particle.Velocity += emitterVelocity * system.Main.InheritVelocity;
            }
            Move(new(ref particle), lived);
            if (particle.RemainingLifetime > 0f)
                Particles.Add(particle);
        }
    }

    private Particle NewParticle()
    {
        ParticleMain main = system.Main;
        float phase = Time / main.Duration;
        float Pick(in ParticleAmount amount) => amount.Evaluate(phase, amount.IsRandom ? random.Next() : 1f);

        bool isInWorld = system.Shape.Sample(ref random, out Vector3 position, out Vector3 direction);
        ref readonly Matrix4x4 toSimulation = ref isInWorld
            ? ref frame.WorldToSimulation
            : ref frame.ObjectToSimulation;
        float lifetime = Pick(main.Lifetime);
        float width = Pick(main.Size);
        Vector3 size = main.SeparateSizes ? new(width, Pick(main.SizeY), Pick(main.SizeZ)) : Vector3.One * width;
        return new()
        {
            Position = toSimulation.MultiplyPoint3x4(isInWorld ? position : Vector3.Scale(position, frame.ShapeScale)),
            Velocity = toSimulation.MultiplyVector(direction * Pick(main.Speed)),
            RemainingLifetime = lifetime,
            StartLifetime = lifetime,
            StartSize = size * main.SizeMultiplier,
            Rotation = new(Pick(main.RotationX), Pick(main.RotationY), Pick(main.Rotation)),
            StartColor = main.RandomColor is { } colors ? main.Color * colors.Evaluate(random.Next()) : main.Color,
            RandomSeed = random.NextSeed(),
        };
    }

    /// <summary>Each module is a loop of its own, so that a system pays only for those that it uses.</summary>
    private void Move(Span<Particle> particles, float step)
    {
        ParticleOverLife life = system.OverLife;
        if (life.HasForce)
            foreach (ref Particle p in particles)
                p.Velocity += frame.OverLifeToSimulation.MultiplyVector(life.ForceAt(p.Age, p.RandomSeed)) * step;
        if (life.Enabled && !life.Drag.IsZero)
            foreach (ref Particle p in particles)
                p.Velocity *= MathF.Exp(-life.Drag.For(p.Age, p.RandomSeed, RandomChannel.Drag) * step);
        if (life.HasVelocity)
            foreach (ref Particle p in particles)
                p.Position += frame.OverLifeToSimulation.MultiplyVector(life.VelocityAt(p.Age, p.RandomSeed)) * step;
        if (life.HasSpin)
            foreach (ref Particle p in particles)
                p.Rotation += life.SpinAt(p.Age, p.RandomSeed) * step;
        if (life.Enabled && !life.Orbit.IsZero)
            Orbit(particles, life.Orbit, step);
        if (system.Noise.Enabled)
            foreach (ref Particle p in particles)
                p.Position += system.Noise.VelocityAt(p, elapsed) * step;

        // Moving by the mean velocity makes a ballistic arc exact, whatever the step.
        Vector3 fall = frame.WorldToSimulation.MultiplyVector(new(0f, -EarthGravity * system.Main.Gravity * step, 0f));
        foreach (ref Particle p in particles)
        {
            p.Position += (p.Velocity + fall * 0.5f) * step;
            p.Velocity += fall;
            p.RemainingLifetime -= step;
        }
    }

    private void Orbit(Span<Particle> particles, in ParticleAmount speed, float step)
    {
        Vector3 center = frame.ObjectToSimulation.MultiplyPoint3x4(Vector3.Zero);
        Vector3 axis = frame.ObjectToSimulation.MultiplyVector(Vector3.Up).Normalized;
        foreach (ref Particle p in particles)
        {
            float degrees = speed.For(p.Age, p.RandomSeed, RandomChannel.Orbit) * step;
            p.Position = center + Quaternion.AngleAxis(degrees, axis) * (p.Position - center);
        }
    }
}
