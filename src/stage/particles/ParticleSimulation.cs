namespace Stage.Particles;

/// <summary>Emits and moves the particles of one system. The system decides when, and for how long.</summary>
internal sealed class ParticleSimulation(ParticleSystem system)
{
    public const float EarthGravity = 9.81f;

    /// <summary>Limits the work for huge time steps. Any more time than this is dropped.</summary>
    private const float MaxSeconds = 3600f;
    private const int MaxStepsAtBirth = 1000;

    /// <summary>Where the particles were before the current step.</summary>
    private Vector3[] from = [];
    private ParticleRandom random;
    private EmitterFrame frame;
    private float delay;
    private double elapsed;

    /// <summary>The end of the current advance, on a clock that only runs on.</summary>
    private double now;

    /// <summary>The fraction of a particle that the emission rates have accumulated so far.</summary>
    private float pending;

    /// <summary>
    /// Where the emitter was after the last advance. It is null until then, so no jump counts as travel.
    /// </summary>
    private Vector3? lastPosition;
    private Vector3 emitterVelocity;

    private ParticleCollider? collider;
    private ParticleTriggerWatch? triggers;

    public ParticleBuffer Particles { get; } = new();
    public SubEmission SubEmission => field ??= new(system);

    /// <summary>Null until the system has had trails.</summary>
    public TrailSet? Trails { get; private set; }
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
        now += seconds;
        frame = new(system);
        int steps = Math.Clamp((int)MathF.Ceiling(seconds / Stage.Time.MaximumParticleDelta), 1, maxSteps);
        float step = seconds / steps;
        for (int left = steps - 1; left >= 0 && (IsEmitting || Particles.Count > 0); left--)
        {
            elapsed += step;
            Step(0, step, left * step);
            Particles.RemoveDead();
            if (IsEmitting)
                RunEmission(step, left * step);
        }
        Trails?.Expire(now);
    }

    public void Emit(int count)
    {
        frame = new(system);
        Spawn(count, 0f, 0f, 0f);
    }

    /// <summary>Emits particles as a sub-emitter, and returns how many.</summary>
    public int Emit(in ParticleStart start)
    {
        frame = new(system);
        int count = start.Count;
        if (count < 0)
        {
            count = 0;
            foreach (ref readonly ParticleBurst burst in system.Emission.Bursts.AsSpan())
                count += Math.Max(0, (int)MathF.Round(burst.Count.Evaluate(0f, random.Next())));
        }
        count = Math.Max(0, Math.Min(count, system.Main.MaxParticles - Particles.Count));
        Vector3 offset =
            frame.WorldToSimulation.MultiplyPoint3x4(start.Position)
            - frame.ObjectToSimulation.MultiplyPoint3x4(Vector3.Zero);
        Vector3 velocity = frame.WorldToSimulation.MultiplyVector(start.Velocity * system.Main.InheritVelocity);
        for (int i = 0; i < count; i++)
        {
            Particle particle = NewParticle();
            particle.Position += offset;
            particle.Velocity += velocity;
            start.PassOn(ref particle);
            Add(particle, start.Age, 0f);
        }
        return count;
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
            for (int i = -1; burst.FindNext(Time, end, ref i, out float at); )
            {
                float count = burst.Count.Evaluate(at / system.Main.Duration, random.Next());
                Spawn((int)MathF.Round(count), age + end - at, 0f, later);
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
            Add(particle, lived, later);
        }
    }

    /// <summary>Adds a particle that was born some seconds ago, unless it has died since.</summary>
    private void Add(in Particle particle, float age, float later)
    {
        Particles.Add(particle);
        int steps = Math.Clamp((int)MathF.Ceiling(age / Stage.Time.MaximumParticleDelta), 1, MaxStepsAtBirth);
        float step = age / steps;
        for (int left = steps - 1; left >= 0; left--)
        {
            Step(Particles.Count - 1, step, later + left * step);
            if (Particles.Live[^1].RemainingLifetime > 0f)
                continue;
            Particles.Resize(Particles.Count - 1);
            return;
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

    /// <summary>Moves the particles from one number on, and lets them meet the scene and start other systems.</summary>
    private void Step(int first, float seconds, float later)
    {
        Span<Particle> particles = Particles.Edit()[first..];
        if (!system.WatchesSteps || particles.IsEmpty)
        {
            Move(particles, seconds);
            return;
        }
        if (from.Length < particles.Length)
            from = new Vector3[particles.Length * 2];
        for (int i = 0; i < particles.Length; i++)
            from[i] = particles[i].Position;
        Move(particles, seconds);
        ParticleStep step = new(particles, first, from.AsSpan(0, particles.Length), frame, seconds, later);
        if (system.Collision.Enabled)
            (collider ??= new(system)).Run(step);
        if (system.Triggers.Enabled)
            (triggers ??= new(system)).Run(step);
        if (system.SubEmitters.Length > 0)
            SubEmission.Run(step);
        if (system.Trails.Enabled)
            (Trails ??= new(system)).Run(step, now - later);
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
        if (life.Enabled && !life.Wind.IsZero && StageHost.Current.Particles.Winds.Count > 0)
            Blow(particles, life.Wind, step);
        if (life.Enabled && !life.EmitterVelocity.IsZero && system.Main.Space == ParticleSpace.World)
            foreach (ref Particle p in particles)
                p.Position +=
                    emitterVelocity
                    * (life.EmitterVelocity.For(p.Age, p.RandomSeed, RandomChannel.EmitterVelocity) * step);
        if (system.BySpeed.Enabled && !system.BySpeed.Spin.IsZero)
            foreach (ref Particle p in particles)
                p.Rotation.Z +=
                    system.BySpeed.Spin.For(system.BySpeed.Share(p), p.RandomSeed, RandomChannel.SpeedSpin) * step;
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

    private void Blow(Span<Particle> particles, in ParticleAmount amount, float step)
    {
        foreach (WindField field in StageHost.Current.Particles.Winds)
            field.Prepare();
        foreach (ref Particle p in particles)
        {
            var (wind, strength) = (Vector3.Zero, 0f);
            Vector3 place = frame.SimulationToWorld.MultiplyPoint3x4(p.Position);
            foreach (WindField field in StageHost.Current.Particles.Winds)
                field.AddTo(ref wind, ref strength, place);
            if (strength == 0f)
                continue;
            float share = 1f - MathF.Exp(-amount.For(p.Age, p.RandomSeed, RandomChannel.Wind) * step);
            p.Velocity += (frame.WorldToSimulation.MultiplyVector(wind) - p.Velocity * MathF.Min(strength, 1f)) * share;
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
