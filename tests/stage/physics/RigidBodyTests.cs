/*
 * Checks rigid bodies through small scenes: forces, stacking, friction, seams between boxes,
 * triggers, explosions, layers and jointed dolls. A test builds colliders and bodies with the
 * helpers from Props, advances time with Frames or directly with Physics.Simulate, and compares
 * positions, speeds or the log with values worked out by hand. Trigger tests read the order of
 * events from a Sensor placed on the object. Many expected numbers rest on steps of 0.02 s and on
 * shapes that are 1 m across, so changing either moves the results.
 */
using Stage;
using static Stage.Tests.Props;

namespace Stage.Tests;

public sealed class RigidBodyTests : HostTest
{
    /// <summary>
    /// For a push of 10 on 2 kg over one step of 0.02 s: Force gives 10 / 2 * 0.02 = 0.1,
    /// Acceleration ignores the mass and gives 0.2, Impulse ignores the time and gives 5,
    /// VelocityChange ignores both and gives 10.
    /// </summary>
    [Theory]
    [InlineData(ForceKind.Force, 0.1f)]
    [InlineData(ForceKind.Acceleration, 0.2f)]
    [InlineData(ForceKind.Impulse, 5)]
    [InlineData(ForceKind.VelocityChange, 10)]
    public void A_force_acts_once_in_the_next_step_and_not_on_frozen_axes(ForceKind kind, float speed)
    {
        RigidBody body = Body<SphereCollider>(Vector3.Zero);
        (body.Mass, body.Constraints) = (2, BodyConstraints.FreezePositionY);
        body.AddForce(10, 10, 0, kind);
        Physics.Simulate(0.02f);
        // A second step without a new push shows that the force was used up by the first.
        Physics.Simulate(0.02f);

        AssertNear(new(speed, 0, 0), body.Velocity);
        // Both steps count in full, 2 * 0.02 = 0.04 s, because the first one already moves the
        // body at its new speed.
        AssertNear(new(speed * 0.04f, 0, 0), body.Position, 0.0005f);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Small_bodies_dropped_from_high_up_land_sleep_and_fall_on_when_the_ground_goes(bool asMesh)
    {
        Collider ground = Ground(Hills(0), asMesh);
        RigidBody[] bodies = [.. Enumerable.Range(0, 30).Select(i => Body<BoxCollider>(new(5 + i, 30 + i, 20)))];
        // Multiplying the position by 40 gives each box a different tilt, so they don't all land
        // the same way.
        foreach (RigidBody body in bodies)
            (body.Node.LocalScale, body.Node.EulerAngles) = (Vector3.One * 0.3f, body.Position * 40);
        Frames(500);

        // Heights are rounded to the nearest 0.05. Half of a 0.3 m box is 0.15, so a box balanced
        // on an edge or lying on another one fails.
        Assert.All(
            bodies,
            body => Assert.Equal((true, 0.15f), (body.IsSleeping(), MathF.Round(body.Position.Y * 20) / 20))
        );
        // The boxes are asleep here, so losing the ground has to wake them or they would hang in
        // the air.
        ground.Enabled = false;
        Frames(50);
        Assert.All(bodies, body => Assert.True(body.Position.Y < -3));
    }

    [Fact]
    public void Boxes_stack_and_ride_on_a_kinematic_platform_unless_told_to_ignore_it()
    {
        RigidBody platform = Box(new(0, -0.5f, 0), new(9, 1, 9)).Owner.AddComponent<RigidBody>();
        platform.IsKinematic = true;
        RigidBody[] stack = [.. Enumerable.Range(0, 3).Select(i => Body<BoxCollider>(new(0, 0.5f + i, 0)))];
        RigidBody ghost = Body<BoxCollider>(new(3, 0.5f, 0));
        Frames(100);
        // The ghost has already rested on the platform for 100 frames, so the call must also end a
        // contact that exists.
        Physics.IgnoreCollision(ghost.GetComponent<Collider>()!, platform.GetComponent<Collider>()!);
        for (int i = 0; i < 200; i++)
        {
            // 200 moves of 0.005 m carry the platform 1 m to the right. The top box should arrive
            // with it at x = 1, at its old height of 2.5.
            platform.MovePosition(platform.Position + Vector3.Right * 0.005f);
            Frames(1);
        }

        AssertNear(new(1, 2.5f, 0), stack[2].Position, 0.15f);
        Assert.True(ghost.Position.Y < -5);
    }

    [Theory]
    [InlineData(true, false, 0)]
    [InlineData(false, true, 0)]
    [InlineData(false, false, 1)]
    public void A_falling_body_whose_mesh_is_not_convex_is_pointed_out(bool convex, bool kinematic, int complaints)
    {
        List<string> hints = [];
        // The event is static and outlives the test. The handler is removed before the assertion,
        // which works because two delegates made from the same list and method are equal.
        DebugLog.Hinted += hints.Add;
        Collider rock = Ground(Hills(), asMesh: true);
        RigidBody body = rock.Owner.AddComponent<RigidBody>();
        (((MeshCollider)rock).Convex, body.IsKinematic) = (convex, kinematic);
        // Three frames but at most one expected hint: the complaint must not be repeated in each
        // frame.
        Frames(3);
        DebugLog.Hinted -= hints.Add;

        Assert.Equal(complaints, hints.Count);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2.3f)]
    [InlineData(60)] // one box without seams
    public void What_rolls_or_slides_over_a_floor_of_many_boxes_does_not_hop_or_trip_at_their_seams(float length)
    {
        // Lays boxes end to end with their tops at y = 0 until 60 m are covered. The last may
        // reach further: with 2.3 m there are 27 boxes, ending at 62.1.
        for (float z = 0; z < 60; z += length)
            Box(new(0, -0.5f, z + length / 2), new(20, 1, length));
        // Direction 0 lays the capsule along X, so it rolls towards Z. The spin limit of 50 leaves
        // room for the 12 rad/s set below.
        RigidBody barrel = Body<CapsuleCollider>(new(-5, 0.5f, 1));
        (barrel.GetComponent<CapsuleCollider>()!.Direction, barrel.MaxAngularVelocity) = (0, 50);
        RigidBody ball = Body<SphereCollider>(new(5, 0.5f, 1));
        ball.MaxAngularVelocity = 50;
        RigidBody sledge = Body<BoxCollider>(new(0, 0.5f, 1));
        // Multiplying by a friction of 0 gives 0 whatever the floor has, so the sledge slides
        // freely.
        PhysicsMaterial ice = sledge.GetComponent<Collider>()!.Material!;
        (ice.Friction, ice.FrictionCombine) = (0, MaterialCombine.Multiply);
        RigidBody[] bodies = [barrel, ball, sledge];
        Frames(20);
        // Rolling without slipping needs spin = speed / radius = 6 / 0.5 = 12. Any other spin
        // would make friction change the speed at the start. The sledge slides and gets none.
        foreach (RigidBody body in bodies)
            (body.Velocity, body.AngularVelocity) = (new(0, 0, 6), new(body == sledge ? 0 : 12, 0, 0));

        float highest = 0;
        for (int i = 0; i < 300; i++)
        {
            Frames(1);
            // Keeps the peak over the whole run, since a hop would be over again by the last
            // frame.
            highest = MathF.Max(highest, bodies.Max(body => body.Position.Y));
        }
        Assert.Equal(0.5f, highest, 0.005f);
        // Packs three forward speeds into one vector to compare them together. The rolling bodies
        // may drop to about 5.5, while the sledge must keep its 6.
        AssertNear(new(5.5f, 5.5f, 6), new(barrel.Velocity.Z, ball.Velocity.Z, sledge.Velocity.Z), 0.05f);
    }

    [Fact]
    public void What_hangs_over_a_ledge_does_not_fall_through_where_two_boxes_meet()
    {
        Box(new(-1, -0.5f, 0), new(2, 1, 2));
        Box(new(1, -0.5f, 0), new(2, 1, 2));
        // The ball's centre is 0.3 m beyond the edge at z = 1, right where the two boxes meet at x
        // = 0. Resting on that edge with radius 0.5, it sits at sqrt(0.25 - 0.09) = 0.4.
        RigidBody ball = Body<SphereCollider>(new(0, 0.5f, 1.3f));
        // Only vertical movement stays free, so the ball can't roll off the edge.
        ball.Constraints = BodyConstraints.FreezeAll & ~BodyConstraints.FreezePositionY;
        Frames(100);
        Assert.Equal(0.4f, ball.Position.Y, 0.01f);
    }

    [Fact]
    public void A_material_given_to_two_colliders_becomes_each_ones_own()
    {
        PhysicsMaterial given = new() { Friction = 0.5f };
        Collider a = new SceneObject("A").AddComponent<BoxCollider>();
        Collider b = new SceneObject("B").AddComponent<BoxCollider>();
        (a.Material, b.Material) = (given, given);
        // Changes the material through one collider only. Were the instance shared, the other
        // collider and the given material would turn to 0 too.
        a.Material!.Friction = 0;
        Assert.Equal((0, 0.5f, 0.5f), (a.Material.Friction, b.Material!.Friction, given.Friction));
    }

    [Fact]
    public void Materials_decide_what_bounces_and_what_slides()
    {
        Box(new(0, -0.5f, 0), new(99, 1, 99));
        RigidBody ball = Body<SphereCollider>(new(0, 5, 9));
        RigidBody ice = Body<BoxCollider>(new(0, 0.5f, 0));
        RigidBody crate = Body<BoxCollider>(new(0, 0.5f, 3));
        // Maximum and Minimum let the value given here win: no bounciness of the floor can lower
        // the 0.8, and no friction of it can raise the 0.
        ball.GetComponent<Collider>()!.Material = new() { Bounciness = 0.8f, BounceCombine = MaterialCombine.Maximum };
        ice.GetComponent<Collider>()!.Material = new() { Friction = 0, FrictionCombine = MaterialCombine.Minimum };
        ice.Velocity = crate.Velocity = Vector3.Right * 3;
        Frames(85);

        // The centre falls 4.5 m from 5 to 0.5. Keeping 0.8 of the speed returns 0.64 of the
        // height, 2.88 m, so the peak is near 3.4, reached after about 1.7 s or 85 frames.
        Assert.InRange(ball.Position.Y, 2.8f, 3.8f);
        // The ice slides on at 3 m/s for 1.7 s, which is 5.1 m. The crate has its default material
        // and is stopped by friction after about 0.76 m.
        AssertNear(new(5.1f, 0.76f, 0), new(ice.Position.X, crate.Position.X, 0), 0.15f);
    }

    [Fact]
    public void Random_changes_to_jointed_bodies_never_break_a_step()
    {
        Host.Clock.Step = 0.03f; // so that frames also end between two steps
        // One seeded generator picks the bone, the change and the numbers, so a failure repeats
        // exactly. An added draw or a new entry in either list changes the whole sequence.
        Random random = new(5);
        float[] numbers = [0, 0, 1, -1, 0.3f, 2, 90, 1e-9f, 1e5f, 1e30f, float.NaN];
        Ground(Hills(), asMesh: false, new(-20, -1, -20));
        Action<RigidBody>[] changes =
        [
            body => body.Node.Position = Vector(),
            body => body.Node.LocalScale = Vector(),
            body => body.Node.LocalRotation = new(Number(), Number(), Number(), Number()),
            body => body.Node.SetParent(null, true),
            body => body.Mass = Number(),
            body => body.Drag = Number(),
            body => body.CenterOfMass = Vector(),
            body => body.IsKinematic ^= true,
            body => body.Constraints = (BodyConstraints)random.Next(128),
            body => body.AddForceAtPosition(Vector(), Vector(), ForceKind.Impulse),
            body => body.MovePosition(Vector()),
            body => body.Sleep(),
            body => body.Owner.SetActive(!body.Owner.ActiveSelf),
            body => body.GetComponent<Collider>()!.IsTrigger ^= true,
            body => body.Owner.AddComponent<CharacterController>().Move(Vector()),
            body => body.Owner.AddComponent<SwingTwistJoint>().Anchor = Vector(),
            body => body.Owner.AddComponent<SwingTwistJoint>().TwistAxis = Vector(),
            body => body.Owner.AddComponent<SwingTwistJoint>().Swing1Limit = Number(),
            body => StageObject.DestroyNow(body),
            body => StageObject.DestroyNow(body.Owner),
        ];
        for (int round = 0; round < 300; round++)
        {
            RigidBody[] doll = Ragdoll(Vector3.Zero);
            // The owners are collected before anything changes. Bones can be detached from their
            // parent or lose their body during the round, and the cleanup must still reach them.
            SceneObject[] owners = [.. doll.Select(bone => bone.Owner)];
            for (int i = 0; i < 20; i++)
            {
                RigidBody bone = doll[random.Next(doll.Length)];
                // An earlier change may have destroyed the bone, which is then skipped. A setter
                // may refuse a number, but only with the out of range message. The step itself
                // runs outside Record.Exception, so an exception there fails the test.
                if (bone != null && Record.Exception(() => changes[random.Next(changes.Length)](bone)) is { } error)
                    Assert.EndsWith("is out of range.", error.Message);
                Frames(1);
            }
            Array.ForEach(owners, StageObject.DestroyNow);
        }
        Assert.Empty(Log);

        float Number() => numbers[random.Next(numbers.Length)];
        Vector3 Vector() => new(Number(), Number(), Number());
    }

    [Fact]
    public void An_authored_ball_and_its_copy_collide_and_come_to_rest()
    {
        // The ball's collider is centred 3 m above its object's origin, which is why the checks
        // below use the centre of mass and not the position. The gate is a trigger, off to the
        // side.
        const string Yard = """
            { "name": "Yard", "children": [
              { "name": "Floor", "BoxCollider": { "Center": [0, -0.5, 0], "Size": [20, 1, 20] } },
              { "name": "Gate", "BoxCollider": { "Center": [4, 1, 0], "Size": [1, 2, 3], "IsTrigger": true } },
              { "name": "Ball", "SphereCollider": { "Center": [0, 3, 0], "Radius": 0.25 }, "RigidBody": { "Mass": 2 } } ] }
            """;
        Assert.Empty(Stage.Tests.ContentTests.PackInto(Folder, ("Yard.template.json", Yard)));
        var archive = TerrainTests.ArchiveOf(TerrainTests.PackedAssets(Folder));
        SceneObject yard = StageObject.Instantiate(archive.LoadAllAssets().OfType<SceneObject>().Single());
        RigidBody ball = yard.GetComponentInChildren<RigidBody>()!;
        // The copy starts 1 m higher, right above the ball, and lands on it: 0.25 for the ball's
        // radius plus its diameter of 0.5 gives 0.75.
        RigidBody copy = StageObject.Instantiate(ball, Vector3.Up, Quaternion.Identity);
        Frames(150);

        AssertNear(new(0, 0.25f, 0), ball.WorldCenterOfMass, 0.02f);
        AssertNear(new(0, 0.75f, 0), copy.WorldCenterOfMass, 0.03f);
        Assert.Equal(2, copy.Mass);
    }

    [Fact]
    public void A_trigger_reports_colliders_with_a_body_to_both_sides_each_time_they_are_enabled()
    {
        Collider zone = Add<BoxCollider>(Vector3.Zero);
        zone.IsTrigger = true;
        // This capsule lies in the zone but has no body, so neither sensor may mention it.
        Add<CapsuleCollider>(Vector3.Zero);
        Collider blade = Add<SphereCollider>(Vector3.Zero);
        blade.Owner.AddComponent<RigidBody>().IsKinematic = true;
        var (inZone, onBlade) = (zone.Owner.AddComponent<Sensor>(), blade.Owner.AddComponent<Sensor>());
        Frames(3);
        // Switching off and on between two frames brings a second entry but no exit, as the
        // expected lists show.
        blade.Enabled = false;
        blade.Enabled = true;
        Frames(3);
        // On each axis the shapes overlap by 0.1, but the box's corner at (0.5, 0.5) is sqrt(0.16
        // + 0.16) = 0.57 from the sphere's centre, more than its radius of 0.5.
        blade.Node.Position = new(0.9f, 0.9f, 0); // the bounds still overlap
        Frames(3);

        Assert.Equal(["+SphereCollider", "+SphereCollider", "-SphereCollider"], inZone.Seen);
        Assert.Equal(["+BoxCollider", "+BoxCollider", "-BoxCollider"], onBlade.Seen);
    }

    [Fact]
    public void A_trigger_reports_a_stay_in_each_step_between_entry_and_exit()
    {
        Collider zone = Add<BoxCollider>(Vector3.Zero);
        zone.IsTrigger = true;
        Sensor sensor = zone.Owner.AddComponent<Sensor>();
        CharacterController walker = Add<CharacterController>(Vector3.Zero);
        // The walker is at 0, 0.3, 0.6, 0.9, 1.2 and 1.5 when the steps run. It enters at 0, stays
        // for the next three and has left at 1.2, so the step of entry doesn't count as a stay.
        for (int step = 0; step < 6; step++)
        {
            Physics.Simulate(0.02f);
            walker.Move(Vector3.Right * 0.3f);
        }

        Assert.Equal(["+CharacterController", "-CharacterController"], sensor.Seen);
        Assert.Equal(3, sensor.Stays);
    }

    [Fact]
    public void One_zone_is_left_before_the_next_is_entered()
    {
        Collider village = Add<BoxCollider>(Vector3.Zero);
        Collider cave = Add<BoxCollider>(new(10, 0, 0));
        village.IsTrigger = cave.IsTrigger = true;
        (village.Owner.Name, cave.Owner.Name) = ("village", "cave");
        Collider hero = Add<SphereCollider>(Vector3.Zero);
        hero.Owner.AddComponent<RigidBody>().IsKinematic = true;
        Sensor sensor = hero.Owner.AddComponent<Sensor>();
        Frames(3);
        // Jumps from one zone into the other between two frames, so exit and entry fall together
        // and their order becomes visible.
        hero.Node.Position = new(10, 0, 0);
        Frames(3);
        Assert.Equal(["+village", "-village", "+cave"], sensor.Seen);
    }

    /// <summary>
    /// The body is 3 m from the blast. With radius 4 a quarter of 48 is left, and 12 / 2 kg = 6.
    /// Upwards 4 lowers the origin for the direction only: (3, 4) / 5 * 6 = (3.6, 4.8). Radius 0
    /// means no fading, 48 / 2 = 24. Radius 2 doesn't reach the body, and NaN gives no push.
    /// </summary>
    [Theory]
    [InlineData(4, 0, 6, 0)]
    [InlineData(4, 4, 3.6f, 4.8f)]
    [InlineData(0, 0, 24, 0)]
    [InlineData(2, 0, 0, 0)]
    [InlineData(float.NaN, 0, 0, 0)]
    public void An_explosion_pushes_away_and_fades_with_distance(float radius, float upwards, float x, float y)
    {
        RigidBody body = Body<SphereCollider>(new(4, 1, 0));
        body.Mass = 2;
        body.AddExplosionForce(48, new(1, 1, 0), radius, upwards, ForceKind.Impulse);

        // No step runs in between, so the impulse must show in the velocity at once.
        AssertNear(new(x, y, 0), body.Velocity);
    }

    [Theory]
    [InlineData("rule")]
    [InlineData("floor")]
    [InlineData("crate")]
    public void A_resting_body_falls_through_once_its_layer_ignores_the_floor(string changedLast)
    {
        Collider floor = Box(new(0, -0.5f, 0), new(9, 1, 9));
        RigidBody crate = Body<BoxCollider>(new(0, 0.5f, 0));
        RigidBody other = Body<BoxCollider>(new(3, 0.5f, 0));
        Dictionary<string, Action> changes = new()
        {
            ["rule"] = () => Physics.IgnoreLayerCollision(31, 9),
            ["floor"] = () => floor.Owner.Layer = 31,
            ["crate"] = () => crate.Owner.Layer = 9,
        };
        // False sorts before true, so the named change comes last. Before each change the crate
        // must still lie on the floor, as two of the three are not enough to let it through.
        foreach (string change in changes.Keys.OrderBy(name => name == changedLast))
        {
            Frames(100);
            Assert.Equal(0.5f, crate.Position.Y, 0.02f);
            changes[change]();
        }
        Frames(50);

        Assert.True(crate.Position.Y < -3);
        Assert.Equal(0.5f, other.Position.Y, 0.02f);
    }

    [Fact]
    public void A_teleported_body_leaves_its_contacts_behind()
    {
        Box(new(0, 9.5f, 0), new(9, 1, 9));
        RigidBody crate = Body<BoxCollider>(new(0, 10.5f, 0));
        Frames(20);
        crate.Position = Vector3.Zero;
        Frames(10);

        // Ten steps of free fall from 0 give about 0.2 m. A contact kept from the old place would
        // hold the crate up or push it.
        AssertNear(new(0, -0.2f, 0), crate.Position, 0.03f);
    }

    /// <summary>Angles are those of the bone in the world: 0 is straight down, and positive is to the front.</summary>
    [Theory]
    [InlineData(0, 1, 70, 70)]
    [InlineData(0, -1, -20, -80)]
    [InlineData(130, 1, 70, 70)]
    [InlineData(130, -1, -20, -80)]
    public void Hips_bend_forwards_and_knees_only_backwards(float yaw, int pull, float thighAngle, float calfAngle)
    {
        RigidBody[] doll = Ragdoll(Vector3.Zero);
        (doll[0].IsKinematic, doll[0].Node.EulerAngles) = (true, new(0, yaw, 0));
        Vector3 front = doll[0].Node.Forward;
        Physics.Gravity = (front * pull - Vector3.Up * 0.176f) * 5; // 80 degrees from straight down
        Frames(400);

        foreach (RigidBody bone in doll.Where(bone => bone.Name is "Thigh" or "Calf"))
        {
            // Points from the bone's origin to its centre of mass. Straight down is (0, -1, 0),
            // which gives atan2(0, 1) = 0.
            Vector3 along = bone.WorldCenterOfMass - bone.Position;
            float angle = MathF.Atan2(Vector3.Dot(along, front), -along.Y) * Maths.RadToDeg;
            Assert.Equal(bone.Name == "Thigh" ? thighAngle : calfAngle, angle, 5f);
        }
    }

    [Fact]
    public void A_ragdoll_that_is_taken_apart_leaves_its_bones_alone_and_can_get_new_bodies_at_once()
    {
        Box(new(0, -0.5f, 0), new(99, 1, 99));
        RigidBody[] doll = Ragdoll(Vector3.Up);
        // Keeps the nodes, since the bodies in the array are destroyed below while their objects
        // live on.
        var (pelvis, head) = (doll[0].Node, doll[2].Node);
        Frames(30);
        Array.ForEach(pelvis.GetComponentsInChildren<SwingTwistJoint>(), StageObject.DestroyNow);
        Array.ForEach(pelvis.GetComponentsInChildren<RigidBody>(), StageObject.DestroyNow);
        Array.ForEach(pelvis.GetComponentsInChildren<Collider>(), StageObject.DestroyNow);
        Vector3 before = pelvis.Position;
        head.Owner.AddComponent<SphereCollider>();
        head.Owner.AddComponent<RigidBody>().AddForce(Vector3.Right * 100);
        Frames(1);

        // A force of 100 on a new body of mass 1 for one step of 0.02 s gives 2 m/s. Old joints
        // still in effect would hold the head back.
        Assert.Equal(2, head.GetComponent<RigidBody>()!.Velocity.X, 0.01f);
        Assert.Equal(before, pelvis.Position);
        Assert.Empty(Log);
    }
}
