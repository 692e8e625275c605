using Stage.Particles;

namespace Stage;

/// <summary>What <see cref="ParticleSystem.Stop"/> does with the live particles.</summary>
public enum ParticleStop
{
    StopEmittingAndClear,
    StopEmitting,
}

/// <summary>
/// Emits and simulates particles, which the object's <see cref="ParticleRenderer"/> draws. Its settings are grouped in
/// modules and can be changed at any time. Deactivating the object stops the system and removes its particles.
/// </summary>
[Requires(typeof(ParticleRenderer))]
public sealed class ParticleSystem : Component
{
    private const int MaxStepsPerFrame = 8;
    private const int MaxStepsPerCall = 1000;

    private readonly ParticleSimulation simulation;

    /// <summary>True from <see cref="Play"/> until it is stopped or has run out, also while it is paused.</summary>
    private bool isStarted;
    private bool isSeeded;
    private bool needsPrewarm;
    private bool wasJustCleared;

    /// <summary>
    /// A hook that ran earlier in the same activation has played or stopped it, which overrides PlayOnWake.
    /// </summary>
    private bool skipsPlayOnWake;

    private readonly List<ParticleContact> contacts = [];
    private bool reportsContacts;
    private LightSwarm? lights;

    public ParticleSystem() => simulation = new(this);

    public ParticleMain Main
    {
        get;
        set => field = value ?? new();
    } = new();
    public ParticleEmission Emission
    {
        get;
        set => field = value ?? new();
    } = new() { Rate = 10f };
    public ParticleShape Shape
    {
        get;
        set => field = value ?? new();
    } = new();
    public ParticleOverLife OverLife
    {
        get;
        set => field = value ?? new();
    } = new();
    public ParticleNoise Noise
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };
    public ParticleSheet Sheet
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };
    public ParticleCustomData CustomData
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };

    public ParticleCollision Collision
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };
    public ParticleTriggers Triggers
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };

    public ParticleBySpeed BySpeed
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };
    public ParticleTrails Trails
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };
    public ParticleLights Lights
    {
        get;
        set => field = value ?? new();
    } = new() { Enabled = false };

    /// <summary>Other systems that the particles of this one start where they are.</summary>
    public SubEmitter[] SubEmitters
    {
        get;
        set
        {
            field = value ?? [];
            if (TakesPart)
                ClaimSubEmitters();
        }
    } = [];

    /// <summary>
    /// Raised after all systems have moved, in each frame in which particles hit colliders, or entered or left triggers.
    /// Handlers find those in <see cref="Contacts"/>.
    /// </summary>
    public event Action? ContactsMade;

    /// <summary>What <see cref="ContactsMade"/> reports. It is empty at any other time.</summary>
    public ParticleContact[] Contacts { get; private set; } = [];

    /// <summary>With any seed but 0, every run is the same. With 0, each run takes a new seed from the host.</summary>
    public uint RandomSeed
    {
        get;
        set => (field, isSeeded) = (value, false);
    }

    /// <summary>
    /// True until it is paused or stopped, or until the last particle of a system that does not loop dies.
    /// </summary>
    public bool IsPlaying => isStarted && !IsPaused;
    public bool IsPaused { get; private set; }

    /// <summary>True as soon as it is stopped, even while its last particles live on.</summary>
    public bool IsStopped => !isStarted && !IsPaused;
    public bool IsEmitting => simulation.IsEmitting && !IsPaused;
    public int ParticleCount => Buffer.Count;

    /// <summary>The seconds since the current cycle began.</summary>
    [NotAuthored]
    public float PlaybackTime
    {
        get => simulation.Time;
        set => simulation.Time = value > 0f ? MathF.Min(value, Main.Duration) : 0f;
    }

    internal ParticleBuffer Buffer => simulation.Particles;
    internal SubEmission SubEmission => simulation.SubEmission;

    /// <summary>True if anything depends on the way that the particles make in each step.</summary>
    internal bool WatchesSteps => Collision.Enabled || Triggers.Enabled || Trails.Enabled || SubEmitters.Length > 0;

    /// <summary>The trails of the particles, or null if there are none.</summary>
    internal TrailSet? TrailSet => simulation.Trails is { IsEmpty: false } trails ? trails : null;
    private bool HasParticles => ParticleCount > 0 || TrailSet is not null;

    /// <summary>The system that names this one as its sub-emitter. While there is one, this does not emit by itself.</summary>
    private ParticleSystem? Starter
    {
        get
        {
            if (field != null)
                foreach (SubEmitter settings in field.SubEmitters)
                    if (ReferenceEquals(settings.Emitter, this))
                        return field;
            return field = null;
        }
        set;
    }

    /// <summary>
    /// Resumes a paused system, and otherwise starts it from the beginning. One that is still emitting just goes on,
    /// unless it has just been cleared. Systems on inactive objects do not play.
    /// </summary>
    public void Play(bool withChildren = true) => ForEach(withChildren, static system => system.PlayAlone());

    public void Pause(bool withChildren = true) =>
        ForEach(withChildren, static system => system.IsPaused = system.IsAlive(false));

    public void Stop(bool withChildren = true, ParticleStop behavior = ParticleStop.StopEmitting)
    {
        ForEach(withChildren, static system => system.StopAlone());
        if (behavior == ParticleStop.StopEmittingAndClear)
            Clear(withChildren);
    }

    /// <summary>Removes all live particles.</summary>
    public void Clear(bool withChildren = true) =>
        ForEach(
            withChildren,
            static system =>
            {
                system.Empty();
                system.wasJustCleared = true;
            }
        );

    /// <summary>Returns true while there are live particles or trails, or more will be emitted.</summary>
    public bool IsAlive(bool withChildren = true) =>
        withChildren
            ? Array.Exists(GetComponentsInChildren<ParticleSystem>(true), static system => system.IsAlive(false))
            : simulation.IsEmitting || HasParticles;

    /// <summary>Fast-forwards by some seconds and leaves the system paused.</summary>
    /// <param name="restart">Clears the system and starts it from the beginning first.</param>
    public void Simulate(float seconds, bool withChildren = true, bool restart = true)
    {
        ForEach(withChildren, system => system.SimulateAlone(seconds, restart));
        StageHost.Current.Particles.RunStarts(alsoPaused: true);
    }

    /// <summary>Emits particles now, whether or not the system is playing, as far as its limit allows.</summary>
    public void Emit(int count)
    {
        if (!isSeeded)
            Reseed();
        reportsContacts = ContactsMade is not null;
        simulation.Emit(count);
        StageHost.Current.Particles.RunStarts();
    }

    /// <summary>Lets every live particle start one of the <see cref="SubEmitters"/>, whatever its own moment is.</summary>
    public void StartSubEmitter(int index)
    {
        SubEmission.StartNow(index);
        StageHost.Current.Particles.RunStarts();
    }

    /// <summary>Adds a particle that the caller has filled in, unless the system is full.</summary>
    public void Emit(Particle particle)
    {
        if (ParticleCount < Main.MaxParticles)
            Buffer.Add(particle);
    }

    /// <summary>Returns a copy of the live particles, oldest first.</summary>
    public Particle[] GetParticles() => Buffer.Live.ToArray();

    /// <summary>Copies as many live particles as fit into the array, and returns their number.</summary>
    public int GetParticles(Particle[] particles)
    {
        int count = Math.Min(particles.Length, ParticleCount);
        Buffer.Live[..count].CopyTo(particles);
        return count;
    }

    /// <summary>Replaces the live particles.</summary>
    /// <param name="count">How many to take from the array; a negative number means all.</param>
    public void SetParticles(Particle[] particles, int count = -1)
    {
        count = count < 0 ? particles.Length : Math.Min(count, particles.Length);
        count = Math.Min(count, Math.Max(Main.MaxParticles, ParticleCount));
        particles.AsSpan(0, count).CopyTo(Buffer.Resize(count));
    }

    /// <summary>Returns one stream of custom data for every live particle.</summary>
    public Vector4[] GetCustomParticleData(ParticleStream stream) =>
        [.. Enumerable.Range(0, ParticleCount).Select(index => CustomDataOf(index, stream))];

    /// <summary>
    /// Sets custom data for the live particles. It counts for streams that the module does not define.
    /// </summary>
    public void SetCustomParticleData(Vector4[] values, ParticleStream stream)
    {
        for (int i = 0; i < values.Length && i < ParticleCount; i++)
            Buffer.CustomData.Edit(i)[(int)stream] = values[i];
    }

    internal Vector4 CustomDataOf(int index, ParticleStream stream) =>
        CustomData.Defines(stream)
            ? CustomData.Evaluate(stream, Buffer.Live[index].Age, Buffer.Live[index].RandomSeed)
            : Buffer.CustomData.Get(index, (int)stream);

    /// <summary>Returns a particle's colour at its present age and speed.</summary>
    internal Color ColorOf(in Particle particle)
    {
        Color color = particle.StartColor;
        if (OverLife is { Enabled: true, Color: { } overLife })
            color *= overLife.Evaluate(particle.Age);
        return BySpeed is { Enabled: true, Color: { } bySpeed }
            ? color * bySpeed.Evaluate(BySpeed.Share(particle))
            : color;
    }

    internal void PlaceLights()
    {
        if (Lights.Enabled || lights is not null)
            (lights ??= new(this)).Place();
    }

    private void Empty()
    {
        Buffer.Resize(0);
        simulation.Trails?.Clear();
    }

    internal void RunFrame()
    {
        wasJustCleared = false;
        reportsContacts = ContactsMade is not null;
        if (IsPaused || !(isStarted || HasParticles))
        {
            simulation.ForgetPosition();
            return;
        }
        ClaimSubEmitters();
        Advance((Main.UseUnscaledTime ? Time.UnscaledDelta : Time.Delta) * Main.SimulationSpeed, MaxStepsPerFrame);
    }

    internal void Report(ParticleContactKind kind, Collider? collider, in Particle particle, Vector3 at, Vector3 normal)
    {
        if (reportsContacts)
            contacts.Add(new(kind, collider, particle, at, normal));
    }

    /// <summary>Hands this frame's contacts to the listeners, which may do anything with the system.</summary>
    internal void RaiseContacts()
    {
        Contacts = [.. contacts];
        contacts.Clear();
        Listeners.Raise(ContactsMade);
        Contacts = [];
    }

    internal bool HasContacts => contacts.Count > 0;

    /// <summary>False if all that the system would have emitted some seconds ago is gone by now.</summary>
    internal bool IsWorthStarting(float age) => age < Main.Lifetime.Peak || SubEmitters.Length > 0;

    /// <summary>Emits as a sub-emitter, and returns how many particles.</summary>
    internal int Emit(in ParticleStart start)
    {
        if (!TakesPart)
            return 0;
        if (!isSeeded)
            Reseed();
        return simulation.Emit(start);
    }

    private protected override void Joined()
    {
        StageHost.Current.Particles.Systems.Add(this);
        ClaimSubEmitters();
        if (Main.PlayOnWake && !skipsPlayOnWake)
            PlayAlone();
    }

    private protected override void Left()
    {
        StageHost.Current.Particles.Systems.Remove(this);
        StopAlone();
        Empty();
        lights?.Clear();
        skipsPlayOnWake = false;
    }

    private void PlayAlone()
    {
        if (!Owner.ActiveInHierarchy)
            return;
        bool goesOn = IsPaused ? isStarted : simulation.IsEmitting;
        IsPaused = false;
        if (!goesOn || wasJustCleared)
            Restart();
    }

    /// <summary>Stops the sub-emitters from emitting by themselves.</summary>
    private void ClaimSubEmitters()
    {
        foreach (SubEmitter settings in SubEmitters)
            if (settings.Emitter is var emitter && emitter != null && emitter.Starter == null && !IsStartedBy(emitter))
            {
                emitter.Starter = this;
                emitter.StopAlone();
            }
    }

    /// <summary>True for this system and those that start it. In a circle, the first one goes on emitting.</summary>
    private bool IsStartedBy(ParticleSystem other)
    {
        ParticleSystem? system = this;
        while (system != null && system != other)
            system = system.Starter;
        return system != null;
    }

    private void StopAlone()
    {
        skipsPlayOnWake = Owner.ActiveInHierarchy && !TakesPart;
        simulation.IsEmitting = false;
        isStarted = false;
        IsPaused = false;
        needsPrewarm = false;
    }

    private void SimulateAlone(float seconds, bool restart)
    {
        reportsContacts = false;
        if (restart)
        {
            Empty();
            Restart();
        }
        Advance(seconds * Main.SimulationSpeed, MaxStepsPerCall);
        skipsPlayOnWake = Owner.ActiveInHierarchy && !TakesPart;
        IsPaused = true;
    }

    private void Restart()
    {
        Reseed();
        wasJustCleared = false;
        if (Starter != null)
            return;
        simulation.Restart();
        isStarted = true;
        needsPrewarm = Main.Prewarm && Main.Loop;
    }

    private void Reseed()
    {
        simulation.Seed(RandomSeed != 0 ? RandomSeed : StageHost.Current.Particles.NextSeed());
        isSeeded = true;
    }

    private void Advance(float seconds, int maxSteps)
    {
        if (!isSeeded)
            Reseed();
        // Prewarming waits for the first step, because an effect is often placed only after it was activated.
        if (needsPrewarm)
        {
            bool reports = reportsContacts;
            reportsContacts = false;
            simulation.Advance(Main.Duration, MaxStepsPerCall);
            reportsContacts = reports;
        }
        needsPrewarm = false;
        simulation.Advance(seconds, maxSteps);
        isStarted &= IsAlive(false);
    }

    private void ForEach(bool withChildren, Action<ParticleSystem> action)
    {
        if (!withChildren || Node.ChildCount == 0)
            action(this);
        else
            foreach (ParticleSystem system in GetComponentsInChildren<ParticleSystem>(true))
                action(system);
    }
}
