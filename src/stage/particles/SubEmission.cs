/*
 * Turns the life of a system's particles into starts of its sub-emitters. Run first lets the Birth
 * emitters emit along each particle's way, then starts the Death emitters where particles ran out.
 * Start serves one kind of moment for one particle, and StartNow serves one emitter for all live
 * particles. Nothing is emitted here: ParticleWorld queues the starts until RunStarts, so no
 * buffer grows while its particles are being walked.
 */
namespace Stage.Particles;

/// <summary>Starts a system's sub-emitters as its particles live and die.</summary>
internal sealed class SubEmission(ParticleSystem system)
{
    public void Run(in ParticleStep step)
    {
        SubEmitter[] emitters = system.SubEmitters;
        ParticleValues<float> due = system.Buffer.Due;
        // Each particle keeps one fraction per sub-emitter. A changed number of emitters discards
        // all fractions, because the old slots would no longer fit.
        due.PerParticle = emitters.Length;
        for (int i = 0; i < emitters.Length; i++)
            if (emitters[i].Start == SubEmitterStart.Birth && emitters[i].Emitter is var emitter && emitter != null)
                for (int j = 0; j < step.Particles.Length; j++)
                    if (Picks(step.Particles[j], i))
                        Accompany(step, j, emitters[i], emitter, ref due.Edit(step.First + j)[i]);
        // Nothing records a burial, so a dead particle that came again in a later step would start
        // its emitters again.
        for (int j = 0; j < step.Particles.Length; j++)
            if (step.Particles[j].RemainingLifetime <= 0f)
                Bury(step, j);
    }

    /// <summary>Starts the sub-emitters of one kind for one particle.</summary>
    /// <param name="position">In world space, like the velocity.</param>
    /// <param name="age">How many seconds ago that was.</param>
    public void Start(SubEmitterStart kind, in Particle particle, Vector3 position, Vector3 velocity, float age)
    {
        SubEmitter[] emitters = system.SubEmitters;
        for (int i = 0; i < emitters.Length; i++)
            if (emitters[i].Start == kind && Picks(particle, i))
                StageHost.Current.Particles.Start(new(emitters[i], -1, position, velocity, age, particle));
    }

    /// <summary>Lets every live particle start one sub-emitter.</summary>
    public void StartNow(int index)
    {
        SubEmitter settings = system.SubEmitters[index];
        EmitterFrame frame = new(system);
        foreach (ref readonly Particle particle in system.Buffer.Live)
            if (Picks(particle, index))
                StageHost.Current.Particles.Start(
                    new(
                        settings,
                        -1,
                        frame.SimulationToWorld.MultiplyPoint3x4(particle.Position),
                        frame.SimulationToWorld.MultiplyVector(particle.Velocity),
                        0f,
                        particle
                    )
                );
    }

    /// <summary>
    /// The draw depends only on the particle's seed and the emitter's index, so with an unchanged
    /// chance a particle is picked in all its steps or in none.
    /// </summary>
    private bool Picks(in Particle particle, int emitter) =>
        system.SubEmitters[emitter].Chance is var chance
        && (chance >= 1f || ParticleRandom.Of(particle.RandomSeed, RandomChannel.SubEmitter + (uint)emitter) < chance);

    /// <summary>Emits along the way that a particle has made in a step.</summary>
    /// <param name="due">The fraction of a particle that the rates have accumulated for it.</param>
    private static void Accompany(
        in ParticleStep step,
        int index,
        SubEmitter settings,
        ParticleSystem emitter,
        ref float due
    )
    {
        ref readonly Particle particle = ref step.Particles[index];
        // Both are ages in seconds, cut to the particle's life. With a lifetime of 2, a step of
        // 0.1 and -0.04 remaining, end is 2 and start is 1.94, which makes share 0.6.
        float end = particle.StartLifetime - MathF.Max(0f, particle.RemainingLifetime);
        float start = MathF.Max(0f, particle.StartLifetime - particle.RemainingLifetime - step.Seconds);
        ParticleEmission emission = emitter.Emission;
        // In a step of zero seconds, end cannot exceed start, so this also keeps the divisions by
        // step.Seconds from being reached.
        if (!emission.Enabled || !(end > start) || (!emitter.Main.Loop && start >= emitter.Main.Duration))
            return;
        // The last step of its life ends early.
        float share = (end - start) / step.Seconds;
        Vector3 from = step.Frame.SimulationToWorld.MultiplyPoint3x4(step.From[index]);
        Vector3 way = step.Frame.SimulationToWorld.MultiplyPoint3x4(particle.Position) - from;
        // Describes the beginning of the step; the static Start moves the position forward and
        // lowers the age for each emission.
        ParticleStart source = new(settings, 1, from, way / step.Seconds, step.Later + step.Seconds, particle);
        float phase = start / emitter.Main.Duration % 1f;
        float added =
            emission.Rate.For(phase, particle.RandomSeed, RandomChannel.Rate) * (end - start)
            + emission.RateOverDistance.For(phase, particle.RandomSeed, RandomChannel.RateOverDistance)
                * (way.Length * share);
        // An infinite or NaN amount would turn due into NaN, and it would stay so in later steps.
        if (added > 0f && float.IsFinite(added))
        {
            // With due 0.4 and added 1.2, count is 1, the particle appears halfway through the
            // lived time, (1 - 0.4) / 1.2, and 0.6 is carried over. Whole particles above the
            // limit are dropped, not carried over.
            int count = (int)MathF.Min(due + added, emitter.Main.MaxParticles);
            for (int i = 1; i <= count; i++)
                Start(source, way, (i - due) / added * (end - start), step.Seconds);
            due = (due + added) % 1f;
        }
        foreach (ref readonly ParticleBurst burst in emission.Bursts.AsSpan())
            for (int i = -1; burst.FindNext(start, end, ref i, out float at); )
            {
                // Every burst in the step takes its count at the phase where the step began.
                float count = burst.Count.For(phase, particle.RandomSeed, RandomChannel.Rate);
                Start(source with { Count = (int)MathF.Round(count) }, way, at - start, step.Seconds);
            }
    }

    /// <summary>Starts an emitter where the particle was some seconds after the step had begun.</summary>
    private static void Start(in ParticleStart source, Vector3 way, float after, float seconds) =>
        StageHost.Current.Particles.Start(
            source with
            {
                Position = source.Position + way * (after / seconds),
                Age = source.Age - after,
            }
        );

    private void Bury(in ParticleStep step, int index)
    {
        ref readonly Particle particle = ref step.Particles[index];
        // With a step of 0.1 and -0.04 remaining, death came 0.06 after the step began, so the
        // place is 60% along the way and the age is Later plus 0.04.
        float after = Math.Clamp(step.Seconds + particle.RemainingLifetime, 0f, step.Seconds);
        Vector3 place = Vector3.Lerp(
            step.From[index],
            particle.Position,
            step.Seconds > 0f ? after / step.Seconds : 1f
        );
        Start(
            SubEmitterStart.Death,
            particle,
            step.Frame.SimulationToWorld.MultiplyPoint3x4(place),
            step.Frame.SimulationToWorld.MultiplyVector(particle.Velocity),
            step.Later + step.Seconds - after
        );
    }
}
