/*
 * Drives particle systems against box colliders and through one another, and checks counts, places
 * and contacts against values worked out by hand. A test builds its scene with AddGround and
 * AddRain, or links systems with Follow, and then steps the host or calls Simulate before it reads
 * the particles. The systems come from ParticleTests.Add, so unless a test changes it their
 * particles live for ten seconds. The expected values fit 0.02 seconds for a frame of Frames,
 * while the frame rate tests set Host.Clock.Step themselves.
 */
using Stage;

namespace Stage.Tests;

/// <summary>Particles that meet colliders and triggers, and that start other systems.</summary>
public sealed class ParticleSceneTests() : HostTest(ParticleTests.Effects)
{
    /// <summary>
    /// Euler angles in degrees, not a direction: a quarter turn about x points the forward axis,
    /// along which particles fly, at the ground.
    /// </summary>
    private static readonly Vector3 Down = new(90, 0, 0);

    /// <summary>A box whose upper side lies at a height.</summary>
    private static BoxCollider AddGround(float top = 0f)
    {
        // The box is one unit thick and centred half a unit below its top, so a top of 3 fills the
        // heights 2 to 3.
        BoxCollider ground = new SceneObject("Ground").AddComponent<BoxCollider>();
        (ground.Size, ground.Node.Position) = (new(100, 1, 100), new(0, top - 0.5f, 0));
        return ground;
    }

    /// <summary>A system five units above the ground whose particles fly down at 10 units per second.</summary>
    private static ParticleSystem AddRain(ParticleSpace space = ParticleSpace.World, params ParticleBurst[] bursts)
    {
        // A size of 0.2 means a radius of 0.1, so a particle meets ground at height 0 with its
        // centre at 0.1, after 0.49 seconds.
        ParticleSystem rain = ParticleTests.Add(0, bursts);
        (rain.Main.Speed, rain.Main.Size, rain.Main.Space) = (10, 0.2f, space);
        rain.Node.SetPositionAndRotation(new(0, 5, 0), Quaternion.Euler(Down));
        return rain;
    }

    /// <summary>
    /// Local particles are stored relative to the node, so they go through its transform before
    /// heights in the world can be compared.
    /// </summary>
    private static Vector3 Place(ParticleSystem system, int index = 0) =>
        system.Main.Space == ParticleSpace.World
            ? system.GetParticles()[index].Position
            : system.Node.TransformPoint(system.GetParticles()[index].Position);

    /// <summary>
    /// At 10 frames per second the hit falls inside the fifth step, and the 0.01 seconds left of it
    /// must be flown upwards for the rates to agree.
    /// </summary>
    [Theory]
    [InlineData(10, ParticleSpace.World)]
    [InlineData(60, ParticleSpace.Local)]
    [InlineData(144, ParticleSpace.World)]
    public void Particles_bounce_off_the_ground_alike_at_any_frame_rate(int rate, ParticleSpace space)
    {
        AddGround();
        ParticleSystem rain = AddRain(space);
        // This stretches local y, which lies across the flight, so the expected height does not
        // change.
        rain.Node.LocalScale = new(1, 2, 1);
        rain.Main.Scaling = ParticleScaling.Shape;
        rain.Collision = new() { Bounce = 0.5f };
        rain.Emit(1);
        Host.Clock.Step = 1f / rate;
        for (int i = 0; i < rate; i++)
            Host.Step();
        // It flies 4.9 units in 0.49 seconds, and then up at half the speed.
        Assert.Equal(0.1f + 0.51f * 5f, Place(rain).Y, 0.02f);
    }

    [Fact]
    public void Particles_come_to_rest_slide_on_and_raise_no_more_contacts()
    {
        AddGround();
        ParticleSystem rain = AddRain();
        (rain.Main.Gravity, rain.Collision) = (1, new());
        int hits = 0;
        rain.ContactsMade += () => hits += rain.Contacts.Length;
        rain.Emit(1);
        Frames(200);
        Particle[] particles = rain.GetParticles();
        // The particle is at rest by now. A push of 1 unit per second for 100 frames, or two
        // seconds, must take it to x = 2 without a new contact from the ground it slides on.
        particles[0].Velocity = new(1, 0, 0);
        rain.SetParticles(particles);
        int before = hits;
        Frames(100);
        Assert.InRange(before, 3, 12);
        Assert.Equal(before, hits);
        Assert.Equal(2f, Place(rain).X, 0.01f);
        Assert.Equal(0.1f, Place(rain).Y, 0.01f);
    }

    /// <summary>
    /// The last value is how many of three particles are left. They arrive at speed 10, so a
    /// MinSpeed of 6 can end them only through the speed that the hit takes.
    /// </summary>
    public static TheoryData<string, Action<ParticleCollision>, int> Ends =>
        new()
        {
            { "passes other layers", settings => settings.Layers = 1 << 5, 3 },
            { "dies where it hits", settings => settings.LifetimeLoss = 1, 0 },
            { "loses some of its life", settings => settings.LifetimeLoss = 0.3f, 3 },
            { "dies when it is too slow", settings => settings.MinSpeed = 6, 0 },
        };

    /// <summary>
    /// The rows hold delegates, which the test runner cannot serialize, so they are not enumerated
    /// at discovery.
    /// </summary>
    [Theory, MemberData(nameof(Ends), DisableDiscoveryEnumeration = true)]
    public void Collisions_end_particles_as_set(string name, Action<ParticleCollision> set, int left)
    {
        AddGround();
        ParticleSystem rain = AddRain();
        (rain.Name, rain.Collision) = (name, new());
        set(rain.Collision);
        rain.Emit(3);
        Frames(50);
        Assert.Equal(left, rain.ParticleCount);
    }

    [Theory]
    [InlineData(10)]
    [InlineData(144)]
    public void A_particle_starts_others_where_and_when_it_is_born_hits_and_dies(int rate)
    {
        AddGround();
        ParticleSystem rain = AddRain();
        rain.Collision = new() { Bounce = 1 };
        rain.Main.Lifetime = 0.6f;
        // Appends to the links of rain, so earlier ones stay, and sets the rate to zero so that
        // the new system emits by distance or burst alone.
        ParticleSystem Start(SubEmitterStart start, float rateOverDistance = 0, params ParticleBurst[] bursts)
        {
            ParticleSystem system = ParticleTests.Add(100, bursts);
            system.Name = start.ToString();
            system.Main.Space = ParticleSpace.World;
            system.Emission.Rate = 0;
            system.Emission.RateOverDistance = rateOverDistance;
            rain.SubEmitters = [.. rain.SubEmitters, new() { Emitter = system, Start = start }];
            return system;
        }
        ParticleSystem tail = Start(SubEmitterStart.Birth, 2);
        ParticleSystem splash = Start(SubEmitterStart.Hit, 0, new ParticleBurst(0, 3));
        ParticleSystem end = Start(SubEmitterStart.Death, 0, new ParticleBurst(0, 2));
        rain.Emit(1);
        Host.Clock.Step = 1f / rate;
        for (int i = 0; i < rate; i++)
            Host.Step();

        // Down 4.9 units and up again 1.1, with a particle each half unit.
        Assert.Equal((11, 3, 2), (tail.ParticleCount, splash.ParticleCount, end.ParticleCount));
        // Index 1 was born one unit below the start at 5. The splash lies on the surface, not at
        // the particle's centre 0.1 above it.
        Assert.Equal(4f, Place(tail, 1).Y, 0.05f);
        Assert.Equal(0f, Place(splash).Y, 0.01f);
        Assert.Equal(1.2f, Place(end).Y, 0.02f);
        // Born at 0.6 seconds, it has used 0.4 of its ten seconds when the run ends after one
        // second.
        Assert.Equal(9.6f, end.GetParticles()[0].RemainingLifetime, 0.01f);
    }

    /// <summary>Lets the particles of one system start another, which emits a burst.</summary>
    private static ParticleSystem Follow(ParticleSystem first, SubEmitterStart start, int burst = 1)
    {
        // The rate of 100 would show within a few frames if the system emitted by itself instead
        // of waiting to be started.
        ParticleSystem second = ParticleTests.Add(100, new ParticleBurst(0, burst));
        first.SubEmitters = [new() { Emitter = second, Start = start }];
        return second;
    }

    [Fact]
    public void A_sub_emitter_emits_only_when_it_is_started_and_not_while_it_is_hidden_or_paused()
    {
        ParticleSystem first = ParticleTests.Add();
        ParticleSystem second = Follow(first, SubEmitterStart.Call, 2);
        second.Node.SetParent(first.Node, false);
        first.Play();
        first.Emit(3);
        Frames(5);
        Assert.Equal(0, second.ParticleCount);
        // Each of the three particles starts a burst of two, which makes six.
        first.StartSubEmitter(0);
        Assert.Equal(6, second.ParticleCount);
        second.Pause();
        first.StartSubEmitter(0);
        Assert.Equal(6, second.ParticleCount);
        // Deactivating empties the system, and a start asked for meanwhile is not made up for when
        // it is active again.
        second.Owner.SetActive(false);
        first.StartSubEmitter(0);
        second.Owner.SetActive(true);
        Frames(2);
        Assert.Equal(0, second.ParticleCount);
        first.SubEmitters = [];
        second.Play();
        Frames(2);
        Assert.NotEqual(0, second.ParticleCount);
    }

    [Fact]
    public void Fast_forwarding_includes_what_particles_start()
    {
        ParticleSystem first = ParticleTests.Add(0, new ParticleBurst(0, 1));
        (first.Main.Lifetime, first.Main.Speed) = (1, 1);
        ParticleSystem second = Follow(first, SubEmitterStart.Death, 2);
        second.Main.Speed = 2;
        second.Main.Lifetime = 1;
        ParticleSystem third = Follow(second, SubEmitterStart.Death);
        second.Node.SetParent(first.Node, false);
        third.Node.SetParent(second.Node, false);
        // The first particle dies after one second at z = 1, and its two successors fly on at
        // speed 2 for the remaining half second.
        first.Simulate(1.5f);
        Assert.Equal((0, 2, 0), (first.ParticleCount, second.ParticleCount, third.ParticleCount));
        Assert.Equal(1 + 2 * 0.5f, Place(second).Z, 0.01f);
        Frames(2);
        // Simulate begins again from zero instead of adding to the 1.5 seconds: the second
        // generation dies at 2 seconds, so the third is 0.25 seconds old and has 9.75 left.
        first.Simulate(2.25f);
        Assert.Equal((0, 0, 2), (first.ParticleCount, second.ParticleCount, third.ParticleCount));
        Assert.Equal(9.75f, third.GetParticles()[0].RemainingLifetime, 0.01f);
    }

    [Fact]
    public void Systems_that_start_each_other_in_a_circle_neither_hang_nor_fall_silent()
    {
        ParticleSystem first = ParticleTests.Add(100, new ParticleBurst(0, 3));
        ParticleSystem second = Follow(first, SubEmitterStart.Death, 5);
        second.SubEmitters = [new() { Emitter = first }, new() { Emitter = first, Start = SubEmitterStart.Death }];
        // One frame of 0.02 seconds spans 20,000 such lifetimes, so the chain has to be cut off
        // within a frame.
        first.Main.Lifetime = second.Main.Lifetime = 1e-6f;
        Frames(10);
        second.Main.Lifetime = 1;
        Frames(2);
        Assert.InRange(second.ParticleCount, 1, 1000);
    }

    /// <summary>
    /// Particles start at height 5, outside both boxes, so Outside kills them before they enter;
    /// Inside kills them on entry, so none leaves.
    /// </summary>
    [Theory]
    [InlineData(ParticleTriggerKill.None, 2, 2)]
    [InlineData(ParticleTriggerKill.Inside, 0, 0)]
    [InlineData(ParticleTriggerKill.Outside, 0, 0)]
    public void Triggers_report_what_enters_and_leaves_and_kill_what_they_should(
        ParticleTriggerKill kills,
        int leaving,
        int left
    )
    {
        // The room spans 2 to 3 and the foil, once thinned, 0.495 to 0.505. A frame's flight
        // covers 0.2 units, so looking at its end points alone could miss the foil.
        BoxCollider room = AddGround(3);
        BoxCollider foil = AddGround(1);
        (room.IsTrigger, foil.IsTrigger, foil.Size) = (true, true, new(100, 0.01f, 100));
        ParticleSystem rain = AddRain();
        (rain.Triggers, rain.Collision) = (new() { Kills = kills }, new());
        List<(ParticleContactKind, Collider?)> seen = [];
        rain.ContactsMade += () => seen.AddRange(rain.Contacts.Select(contact => (contact.Kind, contact.Collider)));
        rain.Emit(2);
        Frames(50);
        Assert.Equal(left, rain.ParticleCount);
        foreach (BoxCollider trigger in new[] { room, foil })
            Assert.Equal(leaving, seen.Count(contact => contact == (ParticleContactKind.Left, trigger)));
        Assert.Equal(
            kills == ParticleTriggerKill.Outside ? 0 : 2,
            seen.Count(c => c == (ParticleContactKind.Entered, room))
        );
        Assert.DoesNotContain(seen, contact => contact.Item1 == ParticleContactKind.Hit);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_handler_may_destroy_the_system_whose_particles_hit(bool now)
    {
        AddGround();
        ParticleSystem[] rains = [AddRain(), AddRain()];
        int calls = 0;
        foreach (ParticleSystem rain in rains)
        {
            rain.Collision = new();
            // The limit of 1000 cuts this down, and the survivors hit in the same frame, which
            // gives 1000 contacts.
            rain.Emit(2000);
            rain.ContactsMade += () =>
            {
                calls++;
                Assert.Equal(1000, rain.Contacts.Length);
                // The loop includes the system that raised the event. DestroyNow removes the
                // second system before it can report, hence one call; Destroy takes effect later,
                // so both report.
                foreach (ParticleSystem other in rains)
                    if (now)
                        StageObject.DestroyNow(other.Owner);
                    else
                        StageObject.Destroy(other.Owner);
            };
        }
        Frames(40);
        Assert.Equal(now ? 1 : 2, calls);
        Assert.Empty(StageObject.FindAll<ParticleSystem>());
    }

    [Fact]
    public void Sparks_that_hit_light_and_start_others_make_no_garbage()
    {
        long BytesOf(int frames)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            Frames(frames);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
        BytesOf(50);
        long empty = BytesOf(100);
        AddGround();
        ParticleTests.Spawn("Forge").Node.Position = Vector3.Up;
        ParticleTests.Spawn("Firework").GetComponent<ParticleSystem>()!.Main.Loop = true;
        // Runs long enough for buffers to grow and one-time allocations to pass before measuring.
        BytesOf(500);
        // Taking the smaller of two runs ignores a stray allocation in one of them; the bound is
        // what the same number of frames cost in the empty scene.
        Assert.InRange(Math.Min(BytesOf(100), BytesOf(100)), 0, empty);
    }

    private sealed class Crater : ScriptComponent
    {
        protected override void WhenStarted() => Node.Position = Vector3.One;
    }

    [Fact]
    public void What_a_handler_makes_has_started_before_it_is_drawn_and_what_it_destroys_is_gone()
    {
        BoxCollider ground = AddGround();
        ParticleSystem rain = AddRain();
        rain.Collision = new();
        Crater? crater = null;
        rain.ContactsMade += () =>
        {
            crater = new SceneObject("Crater").AddComponent<Crater>();
            StageObject.Destroy(ground.Owner);
        };
        bool? isRight = null;
        Host.Graphics.FrameBegins += _ =>
        {
            // Judges just the first frame after the hit, since ??= keeps the first answer. The
            // variable ground was assigned, so it equals null only once its object is destroyed.
            if (crater != null)
                isRight ??= crater.Node.Position == Vector3.One && ground == null;
        };
        rain.Emit(1);
        Frames(30);
        Assert.True(isRight);
    }
}
