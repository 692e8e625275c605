/*
 * Checks emission, playback, motion, shapes, drawing, trails and lights of particle systems
 * without colliders in the way of most tests. Add makes a bare system in which nothing moves or
 * emits by itself, so a test switches on just what it examines. Time passes through Frames, whose
 * steps the expected values put at 0.02 seconds, or through Simulate, which leaves the system
 * paused. Results are read from the particles themselves or, through Vertices, from the geometry a
 * renderer builds. The scene and shader tests share Add, and the scene tests also share Spawn and
 * Effects.
 */
using Stage;
using Stage.Graphics;

namespace Stage.Tests;

public sealed class ParticleTests() : HostTest(Effects)
{
    /// <summary>
    /// Static, so it is ready before the constructor hands it to the host, and ParticleSceneTests
    /// can pass the same content to its own.
    /// </summary>
    internal static readonly string Effects = PackedContent.Of("tests/stage/particles/fx");

    /// <summary>A playing system whose particles are born at the origin, rest there and live for ten seconds.</summary>
    internal static ParticleSystem Add(float rate = 0, params ParticleBurst[] bursts)
    {
        ParticleSystem system = new SceneObject("Particles").AddComponent<ParticleSystem>();
        // Replaces the whole group of settings, so values not named here have their defaults, such
        // as the limit of 1000 particles.
        system.Main = new() { Lifetime = 10, Speed = 0 };
        system.Emission = new() { Rate = rate, Bursts = bursts };
        // Without a shape the birth points do not scatter, which lets tests predict exact
        // positions.
        system.Shape.Enabled = false;
        return system;
    }

    internal static SceneObject Spawn(string name) =>
        StageObject.Instantiate(PackagedResources.Load<SceneObject>("fx/" + name)!);

    /// <summary>
    /// Builds the geometry directly, with no frame drawn and null for the second argument. A
    /// particle drawn as a quad gives four vertices in a row, the lower left first.
    /// </summary>
    private static DynamicVertex[] Vertices(Component of)
    {
        DynamicGeometry geometry = new();
        of.GetComponent<GeometryRenderer>()!.Build(geometry, null);
        return geometry.Vertices.ToArray();
    }

    /// <summary>
    /// Measures the distance between the points, not each axis, and fails on NaN because the
    /// comparison is then false.
    /// </summary>
    private static void AssertClose(Vector3 expected, Vector3 actual, float tolerance = 1e-3f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"Expected {expected}, got {actual}.");

    /// <summary>
    /// 107 frames are 2.14 seconds, so a rate of 10 gives 21 particles, and a cycle holds two
    /// bursts of 5. Without looping, emission ends at 0.95 seconds with 9. A delay of 1 leaves 1.14
    /// seconds, which give 11 and two cycles.
    /// </summary>
    [Theory]
    [InlineData(true, 0f, 1000, 21 + 3 * 2 * 5)] // three cycles have begun
    [InlineData(false, 0f, 1000, 9 + 2 * 5)]
    [InlineData(true, 1f, 1000, 11 + 2 * 2 * 5)]
    [InlineData(true, 0f, 12, 12)]
    [InlineData(true, 0f, -3, 0)]
    public void Rate_and_bursts_follow_loop_delay_and_limit(bool loop, float delay, int limit, int expected)
    {
        ParticleSystem system = Add(10, new ParticleBurst(0, 5, repeats: 1, interval: 0.1f));
        system.Main.Duration = 0.95f;
        system.Main.Loop = loop;
        system.Main.Delay = delay;
        system.Main.MaxParticles = limit;
        // Add returns a system that already plays, so it is stopped and played again to begin with
        // the delay and the other new settings.
        system.Stop();
        system.Play();
        Frames(107);
        Assert.Equal((expected, Math.Max(limit, 0)), (system.ParticleCount, system.Main.MaxParticles));
    }

    /// <summary>
    /// At a rate of 10, the 50 particles stand for a cycle of five seconds. The single frame adds
    /// 0.2 of a particle, which is not enough for another.
    /// </summary>
    [Theory]
    [InlineData(true, 50)]
    [InlineData(false, 0)]
    public void Only_a_looping_system_is_prewarmed_by_one_cycle(bool loop, int expected)
    {
        ParticleSystem system = Add(10);
        system.Main.Prewarm = true;
        system.Main.Loop = loop;
        system.Stop();
        system.Play();
        Frames(1);
        Assert.Equal(expected, system.ParticleCount);
    }

    [Fact]
    public void A_reused_effect_leaves_no_streak_from_its_last_place()
    {
        ParticleSystem system = Add(rate: 100);
        system.Main.Space = ParticleSpace.World;
        Frames(5);
        system.Owner.SetActive(false);
        // The move happens while the object is inactive. If the system kept its last place, the
        // new particles could be spread between x = 0 and 100.
        system.Node.Position = new(100, 0, 0);
        system.Owner.SetActive(true);
        Frames(3);
        Assert.NotEmpty(system.GetParticles());
        Assert.All(system.GetParticles(), particle => Assert.Equal(100f, particle.Position.X, 0.1f));
    }

    [Theory]
    [InlineData(int.MinValue, 0)]
    [InlineData(int.MaxValue, 1000)]
    public void Emit_stays_between_nothing_and_the_limit(int count, int expected)
    {
        // Uses an untouched system instead of Add, so it is the default limit that caps the
        // largest count.
        ParticleSystem system = new SceneObject().AddComponent<ParticleSystem>();
        system.Emit(count);
        Assert.Equal(expected, system.ParticleCount);
    }

    [Fact]
    public void A_system_plays_until_its_last_particle_dies_but_counts_as_stopped_as_soon_as_it_is_told()
    {
        ParticleSystem once = Add(0, new ParticleBurst(0, 3));
        once.Main = new()
        {
            Loop = false,
            Duration = 0.1f,
            Lifetime = 0.5f,
        };
        ParticleSystem child = Add(100);
        child.Node.SetParent(once.Node, false);
        // After 0.4 seconds emission has ended at 0.1, but the particles live until 0.5. Ten more
        // frames reach 0.6 seconds, when just the child still has particles.
        Frames(20);
        Assert.Equal((true, false), (once.IsPlaying, once.IsEmitting));
        Frames(10);
        Assert.Equal((true, false, true), (once.IsStopped, once.IsAlive(false), once.IsAlive()));

        // Pause, Play and Stop reach the child as well, so its count and time stand still. No
        // frame runs between Play and the check, so the values must match exactly.
        once.Pause();
        int count = child.ParticleCount;
        float time = child.PlaybackTime;
        Frames(5);
        once.Play();
        Assert.Equal((count, time, true), (child.ParticleCount, child.PlaybackTime, child.IsPlaying));
        once.Stop();
        Frames(5);
        Assert.Equal((true, count), (child.IsStopped, child.ParticleCount));
        // Clearing the parent alone leaves the child's particles, which the last Stop then removes
        // along with the rest.
        once.Clear(withChildren: false);
        Assert.Equal(count, child.ParticleCount);
        once.Stop(true, ParticleStop.StopEmittingAndClear);
        Assert.False(once.IsAlive());
    }

    [Fact]
    public void Playing_again_restarts_an_emitting_system_only_after_it_was_cleared()
    {
        ParticleSystem system = Add(0, new ParticleBurst(0, 3));
        Frames(5);
        // The system is still emitting, so this must not restart it, or a second burst would make
        // six.
        system.Play();
        Frames(5);
        Assert.Equal(3, system.ParticleCount);
        system.Clear();
        // After Clear the same call starts from the beginning. Going on instead would leave zero
        // particles, as the burst lies at time 0.
        system.Play();
        Frames(1);
        Assert.Equal(3, system.ParticleCount);
    }

    /// <summary>
    /// Its hook runs when the parent is activated and stops the child system below it.
    /// </summary>
    private sealed class StopsChildren : ScriptComponent
    {
        protected override void WhenEnabled() => GetComponentInChildren<ParticleSystem>()!.Stop();
    }

    [Fact]
    public void Reactivating_replays_from_empty_unless_a_parents_hook_stops_it()
    {
        ParticleSystem system = Add(100);
        SceneObject parent = new("Parent");
        system.Node.SetParent(parent.Node, false);
        Frames(5);
        parent.SetActive(false);
        // Playing below an inactive parent has no effect, and the particles from before are gone
        // too.
        system.Play();
        Assert.False(system.IsAlive());
        parent.SetActive(true);
        Assert.True(system.IsPlaying);

        parent.SetActive(false);
        // Added while the parent is inactive, so the hook first runs in the activation below and
        // must win over the child's own start.
        parent.AddComponent<StopsChildren>();
        parent.SetActive(true);
        Assert.True(system.IsStopped);
    }

    [Fact]
    public void Two_runs_with_a_stepped_clock_give_the_same_particles_and_two_copies_differ_unless_seeded()
    {
        // Steps the host it is given, because the second run has its own. The first two fires keep
        // the seeds they get, while the last two share seed 7 and the same fast-forward.
        static Particle[][] Run(StageHost host)
        {
            ParticleSystem[] fires =
            [
                .. Enumerable.Range(0, 4).Select(_ => Spawn("Fire").GetComponent<ParticleSystem>()!),
            ];
            foreach (ParticleSystem seeded in fires[2..])
            {
                seeded.RandomSeed = 7;
                seeded.Simulate(0.3f);
                seeded.Play();
            }
            for (int i = 0; i < 40; i++)
                host.Step();
            return [.. fires.Select(fire => fire.GetParticles())];
        }
        Particle[][] first = Run(Host);
        // The first host is disposed before another is made from the same options, so the runs do
        // not overlap.
        Host.Dispose();
        using StageHost second = new(Host.Options);

        Assert.Equal(first, Run(second));
        Assert.InRange(first[0].Length, 60, 95);
        // Unseeded copies differ from each other, although the comparison above shows that each
        // repeats itself from run to run.
        Assert.NotEqual(first[0], first[1]);
        Assert.Equal(first[2], first[3]);
    }

    /// <summary>
    /// 25 frames at double speed simulate one second: 10 units up less 9.81 / 2 of fall. The turn
    /// of -90 degrees about x points the emitter up, yet gravity must not turn with it.
    /// </summary>
    [Theory]
    [InlineData(ParticleSpace.Local, 7)]
    [InlineData(ParticleSpace.World, 0)]
    public void Gravity_pulls_down_in_the_world_and_only_local_particles_follow_their_object(
        ParticleSpace space,
        float x
    )
    {
        ParticleSystem system = Add(0, new ParticleBurst(0, 1));
        system.Main = new()
        {
            Speed = 10,
            Gravity = 1,
            Space = space,
            SimulationSpeed = 2,
        };
        system.Node.Rotation = Quaternion.Euler(new Vector3(-90, 0, 0));
        Frames(25);
        // Moved after the last frame, so the bounds must use the node's present place for local
        // particles and ignore it for world ones.
        system.Node.Position = new(7, 0, 0);
        AssertClose(new(x, 10 - 9.81f / 2, 0), system.GetComponent<Renderer>()!.Bounds.Center);
    }

    [Fact]
    public void A_moving_emitter_spreads_its_particles_evenly_along_its_path()
    {
        ParticleSystem system = Add();
        (system.Main.Space, system.Emission.RateOverDistance) = (ParticleSpace.World, 2);
        // Lets the system take in its starting place, so that the jump after it counts as
        // movement. Two particles per unit over 2.2 units give one each 0.5, and the last 0.2 is
        // too short.
        Frames(1);
        system.Node.Position = new(2.2f, 0, 0);
        Frames(1);
        Assert.Equal([0.5f, 1f, 1.5f, 2f], system.GetParticles().Select(p => MathF.Round(p.Position.X, 3)));
    }

    /// <summary>
    /// The numbers are x, y and z after one second of flight along z at speed 2. A force of 4 moves
    /// it 4 / 2 = 2 units, and a drag of 1 leaves the integral of 2 / e^t, which is 2 * (1 - 1 /
    /// e).
    /// </summary>
    public static TheoryData<string, Action<ParticleOverLife>, float, float, float> Motions =>
        new()
        {
            { "velocity", life => life.VelocityY = 3, 0, 3, 2 },
            { "force", life => life.ForceX = 4, 2, 0, 2 },
            { "drag", life => life.Drag = 1, 0, 0, 2 * (1 - 1 / MathF.E) },
            { "disabled", life => (life.ForceX, life.Enabled) = (4, false), 0, 0, 2 },
            // Each step's travel is turned by all the later steps, which adds up to the integral over a quarter turn.
            { "orbit", life => life.Orbit = 90, 4 / MathF.PI, 0, 4 / MathF.PI },
            // It takes over the wind's 5 units a second along x, and loses its own speed.
            { "wind", life => life.Wind = 1, 5 / MathF.E, 0, 2 * (1 - 1 / MathF.E) },
        };

    [Theory, MemberData(nameof(Motions), DisableDiscoveryEnumeration = true)]
    public void Over_life_settings_move_a_particle(string name, Action<ParticleOverLife> set, float x, float y, float z)
    {
        ParticleSystem system = Add(0, new ParticleBurst(0, 1));
        (system.Name, system.Main.Speed) = (name, 2);
        new SceneObject("Wind").AddComponent<WindField>().Node.Forward = Vector3.Right;
        // This field has a radius of 5 and is 100 units away, so it must not add to the wind from
        // the first one.
        WindField far = new SceneObject("Far").AddComponent<WindField>();
        (far.Radius, far.Node.Position) = (5, new(0, 100, 0));
        set(system.OverLife);
        system.Simulate(1);
        // These frames must not move the particle, because Simulate leaves the system paused.
        Frames(3);
        Assert.True(system.IsPaused);
        AssertClose(new(x, y, z), system.GetParticles()[0].Position, 0.08f);
    }

    /// <summary>
    /// The values are the lowest and highest corners. An arc of 180 degrees halves the cone and the
    /// circle at y = 0 but not the sphere, and the box has sides of 1 whatever the radius.
    /// </summary>
    [Theory]
    [InlineData(ParticleShapeKind.Sphere, -2, -2, -2, 2, 2, 2)]
    [InlineData(ParticleShapeKind.Hemisphere, -2, -2, 0, 2, 2, 2)]
    [InlineData(ParticleShapeKind.Cone, -2, 0, 0, 2, 2, 0)]
    [InlineData(ParticleShapeKind.Circle, -2, 0, 0, 2, 2, 0)]
    [InlineData(ParticleShapeKind.Box, -0.5f, -0.5f, -0.5f, 0.5f, 0.5f, 0.5f)]
    [InlineData(ParticleShapeKind.Edge, -2, 0, 0, 2, 0, 0)]
    [InlineData(ParticleShapeKind.Mesh, -3, -1, 0, 3, 1, 0)]
    [InlineData(ParticleShapeKind.SkinnedRenderer, 0, 0, 0, 0, 0, 0)] // it has no renderer
    public void Particles_fill_their_shape(
        ParticleShapeKind kind,
        float x0,
        float y0,
        float z0,
        float x1,
        float y1,
        float z1
    )
    {
        ParticleSystem system = Add();
        system.Shape = new()
        {
            Kind = kind,
            Radius = 2,
            Arc = 180,
            Mesh = Mesh.Quad(6, 2),
            MeshEmission = ParticleMeshEmission.Triangle,
        };
        system.Emit(1000);
        Vector3[] positions = [.. system.GetParticles().Select(p => p.Position)];
        // Random points seldom touch the very edge, so 1000 of them are allowed to miss the
        // corners by 0.3.
        AssertClose(new(x0, y0, z0), positions.Aggregate(Vector3.Min), 0.3f);
        AssertClose(new(x1, y1, z1), positions.Aggregate(Vector3.Max), 0.3f);
    }

    [Fact]
    public void Particles_are_born_at_a_skinned_renderers_posed_vertices_wherever_the_system_is()
    {
        SkinnedRenderer skin = new SceneObject("Skin").AddComponent<SkinnedRenderer>();
        skin.SharedMesh = Mesh.Quad(2, 2);
        // All four vertices hang on the one bone with full weight, so moving it shifts the whole
        // quad.
        skin.SharedMesh.BoneWeights = [.. Enumerable.Repeat(new BoneWeight { Weight0 = 1 }, 4)];
        skin.Bones = [new SceneObject("Bone").Node];
        ParticleSystem system = Add();
        system.Shape = new() { Kind = ParticleShapeKind.SkinnedRenderer, SkinnedRenderer = skin };
        system.Node.Position = new(0, 50, 0);
        // The second pose shows that the vertices are not kept from the first. Sets ignore how
        // often a vertex is picked, and the whole numbers used here survive the way through local
        // space exactly.
        foreach (float x in new[] { 10f, 20f })
        {
            skin.Bones[0]!.Position = new(x, 0, 0);
            system.Clear();
            system.Emit(50);
            Assert.Equal(
                skin.SharedMesh.Vertices.Select(v => v + new Vector3(x, 0, 0)).ToHashSet(),
                system.GetParticles().Select(p => system.Node.TransformPoint(p.Position)).ToHashSet()
            );
        }
    }

    [Fact]
    public void Edited_particles_and_their_custom_data_stay_together_when_others_die()
    {
        ParticleSystem system = Add();
        system.Emit(3);
        // Numbers the particles 1, 2 and 3, so the values left at the end tell which data stayed
        // with which particle.
        system.SetCustomParticleData([new(1, 0, 0, 0), new(2, 0, 0, 0), new(3, 0, 0, 0)], ParticleStream.Custom2);
        system.CustomData.Enabled = true;
        system.CustomData.SetVector(ParticleStream.Custom1, 1, 9);
        Particle[] particles = new Particle[8];
        int count = system.GetParticles(particles);
        // The middle particle dies in the next frame, and the last one, at speed 50, moves 50 *
        // 0.02 = 1 unit. Places 0 and 1 must therefore go with data 1 and 3.
        particles[1].RemainingLifetime = 0;
        particles[2].Velocity = new(50, 0, 0);
        // The array has room for eight, so the count keeps its five unused entries from becoming
        // particles.
        system.SetParticles(particles, count);
        Frames(1);
        Assert.Equal([0f, 1f], system.GetParticles().Select(p => p.Position.X));
        Assert.Equal([1f, 3f], system.GetCustomParticleData(ParticleStream.Custom2).Select(v => v.X));
        Assert.Equal(new Vector4(0, 9, 0, 0), system.GetCustomParticleData(ParticleStream.Custom1)[1]);
    }

    /// <summary>
    /// The multiplier makes the sizes 2 by 4. Hierarchy scales them by 3 * 2, Local by 2 and Shape
    /// not at all. A quarter turn about y swaps x and z for Local and Mesh, whose quad of 3 by 1
    /// becomes 6 by 4. Stretched adds the speed of 5 to twice the height.
    /// </summary>
    [Theory]
    [InlineData(ParticleRenderMode.Billboard, ParticleScaling.Hierarchy, 12, 24, 0)]
    [InlineData(ParticleRenderMode.Billboard, ParticleScaling.Local, 4, 8, 0)]
    [InlineData(ParticleRenderMode.Billboard, ParticleScaling.Shape, 2, 4, 0)]
    [InlineData(ParticleRenderMode.Horizontal, ParticleScaling.Shape, 2, 0, 4)]
    [InlineData(ParticleRenderMode.Local, ParticleScaling.Shape, 0, 4, 2)]
    [InlineData(ParticleRenderMode.Stretched, ParticleScaling.Shape, 4 * 2 + 5, 2, 0)]
    [InlineData(ParticleRenderMode.Mesh, ParticleScaling.Shape, 0, 4, 6)]
    [InlineData(ParticleRenderMode.None, ParticleScaling.Shape, 0, 0, 0)]
    public void Mode_and_scaling_shape_a_particle_and_the_bounds_hold_it(
        ParticleRenderMode mode,
        ParticleScaling scaling,
        float x,
        float y,
        float z
    )
    {
        ParticleSystem system = Add();
        system.Main = new()
        {
            SeparateSizes = true,
            Size = 1,
            SizeY = 2,
            SizeMultiplier = 2,
            Scaling = scaling,
        };
        system.Node.SetParent(new SceneObject("Parent").Node, false);
        (system.Node.Parent!.LocalScale, system.Node.LocalScale) = (Vector3.One * 3, Vector3.One * 2);
        system.Node.Rotation = Quaternion.Euler(new Vector3(0, 90, 0));
        ParticleRenderer renderer = system.GetComponent<ParticleRenderer>()!;
        renderer.Mode = mode;
        renderer.VelocityScale = 1;
        renderer.Mesh = Mesh.Quad(3, 1);
        system.Emit(1);

        DynamicGeometry geometry = new();
        renderer.Build(geometry, null);
        AssertClose(new(x, y, z), geometry.CalculateBounds().Size);
        // Bounds smaller than the geometry could get a visible particle culled, so each vertex is
        // tested and not just the size.
        Assert.All(geometry.Vertices.ToArray(), vertex => Assert.True(renderer.Bounds.Contains(vertex.Position)));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(1000)] // large systems use a lookup table
    public void Size_colour_spin_and_sheet_frame_follow_a_particles_age(int count)
    {
        ParticleSystem system = Add(0, new ParticleBurst(0, count));
        system.Main.Color = new(1, 1, 0);
        system.OverLife = new()
        {
            Size = new(AnimationCurve.Linear(0, 0, 1, 10)),
            Color = new(Color.White, Color.Clear),
            Spin = 15,
        };
        system.Sheet = new() { Columns = 2, Rows = 2 };
        // At 6 of 10 seconds the age is 0.6: size 6, a turn of 15 * 6 = 90 degrees, and 0.4 of
        // white, which is 102 of 255. Of four sheet frames, 0.6 * 4 = 2.4 picks frame 2, whose
        // lower left corner is at (0, 0).
        system.Simulate(6);
        DynamicVertex lowerLeft = Vertices(system)[0];
        AssertClose(new(-3, 3, 0), lowerLeft.Position, 0.01f); // a quarter turn clockwise
        Assert.Equal((new Color32(102, 102, 0, 102), Vector2.Zero), (lowerLeft.Color, lowerLeft.Uv));
    }

    [Fact]
    public void A_moving_object_drags_its_particles_along_in_world_space()
    {
        // The particle takes on half of the emitter's movement, so 4 units carry it 2.
        ParticleSystem system = Add(0, new ParticleBurst(0, 1));
        (system.Main.Space, system.OverLife.EmitterVelocity) = (ParticleSpace.World, 0.5f);
        Frames(2);
        system.Node.Position = new(4, 0, 0);
        Frames(2);
        AssertClose(new(2, 0, 0), system.GetParticles()[0].Position);
    }

    [Fact]
    public void Size_colour_and_spin_follow_a_particles_speed()
    {
        ParticleSystem system = Add(0, new ParticleBurst(0, 1));
        system.Main.Speed = 6;
        system.BySpeed = new()
        {
            MinSpeed = 4,
            MaxSpeed = 8,
            Size = new(AnimationCurve.Linear(0, 0, 1, 4)),
            Color = new(Color.Black, Color.White),
            Spin = 90,
        };
        // A speed of 6 is halfway from 4 to 8, which gives size 2 and medium grey. One second of
        // spin at 90 degrees takes the lower left corner from (-1, -1) to (-1, 1), and the flight
        // takes it to z = 6.
        system.Simulate(1);
        DynamicVertex lowerLeft = Vertices(system)[0];
        AssertClose(new(-1, 1, 6), lowerLeft.Position, 0.01f);
        Assert.Equal(new Color32(128, 128, 128, 255), lowerLeft.Color);
    }

    [Fact]
    public void A_particles_trail_is_as_long_as_its_lifetime_and_fades_after_it()
    {
        ParticleSystem system = Add();
        (system.Main.Speed, system.Main.Lifetime, system.Main.Size) = (10, 0.5f, 0.5f);
        // With the particles themselves not drawn, the vertices below belong to the trail.
        system.GetComponent<ParticleRenderer>()!.Mode = ParticleRenderMode.None;
        system.Trails = new() { Lifetime = 0.2f, Width = 2 };
        system.Node.Rotation = Quaternion.Euler(new Vector3(-90, 0, 0));
        system.Stop();
        system.Emit(1);
        Frames(15);
        (float, float) Ends() =>
            (Vertices(system).Min(vertex => vertex.Position.Y), Vertices(system).Max(vertex => vertex.Position.Y));
        // After 0.3 seconds the head is at 3, and the tail is 0.2 seconds, or 2 units, behind it.
        Assert.Equal((1f, 3f), (MathF.Round(Ends().Item1, 3), MathF.Round(Ends().Item2, 3)));
        // Width multiplies the particle's size: 2 * 0.5 is 1 across, or half a unit to either
        // side.
        Assert.Equal(1f, Vertices(system).Max(vertex => vertex.Position.X) * 2, 0.01f);
        Assert.All(
            Vertices(system),
            vertex => Assert.True(system.GetComponent<Renderer>()!.Bounds.Contains(vertex.Position))
        );
        Frames(15);
        // The particle died at 0.5 seconds, but at 0.6 its trail still reaches back to where it
        // was at 0.4, which is 4. By 0.8 seconds the last point has expired as well.
        Assert.Equal((0, true, 4f), (system.ParticleCount, system.IsAlive(), MathF.Round(Ends().Item1, 3)));
        Frames(10);
        Assert.Equal((0, false), (Vertices(system).Length, system.IsAlive()));
    }

    [Fact]
    public void Lights_fly_with_the_first_particles_and_go_with_them()
    {
        // The lamp is a disabled template, so the lights that Lit finds are those made for
        // particles.
        Light lamp = new SceneObject("Lamp").AddComponent<Light>();
        (lamp.Intensity, lamp.Color, lamp.Enabled) = (2, Color.Yellow, false);
        ParticleSystem system = Add();
        (system.Main.Lifetime, system.Main.Color) = (1, new(1, 0, 0, 0.5f));
        system.Lights = new() { Light = lamp, MaxLights = 2 };
        Light[] Lit() => [.. StageObject.FindAll<Light>().Where(light => light.IsActiveAndEnabled)];
        system.Node.Position = Vector3.Up;
        system.Emit(3);
        Frames(2);
        Assert.Equal(2, Lit().Length);
        Assert.All(Lit(), light => Assert.Equal((Vector3.Up, Color.Red), (light.Node.Position, light.Color)));
        // The particle's alpha of 0.5 halves the lamp's intensity of 2, and its red leaves only
        // the red of the lamp's yellow.
        Assert.Equal(1f, Lit()[0].Intensity, 0.01f);
        Light spot = new SceneObject("Spot").AddComponent<Light>();
        (spot.Type, spot.Enabled) = (LightType.Spot, false);
        // Changing the template must replace lights that already exist, not just those made later.
        system.Lights.Light = spot;
        Frames(1);
        Assert.Equal([LightType.Spot, LightType.Spot], Lit().Select(light => light.Type));
        Frames(50);
        Assert.Empty(Lit());
        system.Emit(1);
        Frames(1);
        Assert.Single(Lit());
        StageObject.Destroy(system.Owner);
        Frames(1);
        // FindAll also returns disabled lights, so this shows that the system's own lights are
        // gone and not merely switched off.
        Assert.Equal([lamp, spot], StageObject.FindAll<Light>());
    }

    /// <summary>
    /// What is drawn later covers what came before. The particles are emitted at z = 1, 3 and 2, so
    /// emission order puts the youngest in front, its reverse the oldest, and falling z the
    /// nearest.
    /// </summary>
    [Theory]
    [InlineData(ParticleSort.YoungestInFront, 1, 3, 2)]
    [InlineData(ParticleSort.OldestInFront, 2, 3, 1)]
    [InlineData(ParticleSort.Distance, 3, 2, 1)]
    public void Particles_are_drawn_in_the_chosen_order(ParticleSort sort, float first, float second, float third)
    {
        ParticleSystem system = Add();
        system.GetComponent<ParticleRenderer>()!.Sort = sort;
        foreach (float z in new[] { 1f, 3f, 2f })
            system.Emit(new Particle { Position = new(0, 0, z), RemainingLifetime = 1 });
        Assert.Equal([first, second, third], Vertices(system).Chunk(4).Select(quad => quad[0].Position.Z));
    }

    [Theory]
    [InlineData(float.NaN)]
    [InlineData(float.PositiveInfinity)]
    [InlineData(-1e30f)]
    [InlineData(1e30f)]
    public void Absurd_numbers_neither_hang_nor_throw(float number)
    {
        // The number is used as rate, burst time, count and interval, with the highest repeat
        // count, so a loop over repeats must be bounded by something else.
        ParticleSystem system = Add(number, new ParticleBurst(number, number, int.MaxValue, number));
        system.Main.Duration = number;
        system.Main.MaxParticles = 20;
        system.Sheet = new()
        {
            Columns = 3,
            Cycles = number,
            StartFrame = number,
        };
        system.Collision = new() { Bounce = number, RadiusScale = number };
        system.BySpeed = new() { MaxSpeed = number, Size = number };
        system.Trails = new() { Lifetime = number, MinDistance = number };
        system.OverLife.Wind = number;
        // The system starts itself on each death, which adds a feedback loop to the odd numbers.
        system.SubEmitters = [new() { Emitter = system, Start = SubEmitterStart.Death }];
        new SceneObject("Wind").AddComponent<WindField>().Pull = number;
        new SceneObject("Ground").AddComponent<BoxCollider>();
        system.Simulate(number);
        system.Play();
        (system.Main.SimulationSpeed, system.Main.Lifetime) = (number, number);
        // Speed and lifetime change after Simulate, so these frames try them on particles that may
        // already exist.
        Frames(2);
        Assert.InRange(Vertices(system).Length, 0, 100_000);
    }

    [Fact]
    public void A_trail_is_as_long_as_its_lifetime_leaves_gaps_and_forgets_where_it_was_disabled()
    {
        TrailRenderer trail = new SceneObject("Trail").AddComponent<TrailRenderer>();
        // At one unit per frame, 0.11 seconds hold 5.5 units, so the tail at x = 10 ends at 4.5,
        // between two recorded points.
        trail.Lifetime = 0.11f;
        void Move(int frames)
        {
            for (int i = 0; i < frames; i++)
            {
                trail.Node.Position += Vector3.Right;
                Frames(1);
            }
        }
        // The two sides of the trail share an x here, so Distinct leaves one value for each
        // cross-section, newest first.
        float[] Edges() => [.. Vertices(trail).Select(v => MathF.Round(v.Position.X, 2)).Distinct()];

        Move(10);
        Assert.Equal([10, 9, 8, 7, 6, 5, 4.5f], Edges());
        trail.Emitting = false;
        Move(2);
        trail.Emitting = true;
        Move(2);
        // Nothing joins 10 to 13, where emitting began again, and the old part has shrunk to 14 -
        // 5.5 = 8.5. That leaves three pieces of four vertices.
        Assert.Equal([14, 13, 10, 9, 8.5f], Edges());
        Assert.Equal(3 * 4, Vertices(trail).Length);
        Frames(8);
        Assert.Empty(Edges());
        Move(2);
        trail.Owner.SetActive(false);
        // Moved while inactive, so the trail must begin anew near 100 instead of stretching across
        // from its old place.
        trail.Node.Position = new(100, 0, 0);
        trail.Owner.SetActive(true);
        Move(2);
        Assert.Equal([102f, 101f], Edges());
    }
}
