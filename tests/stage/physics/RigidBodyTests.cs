using Stage;
using static Tests.Props;

namespace Tests;

public sealed class RigidBodyTests : HostTest
{
    private sealed class Sensor : ScriptComponent
    {
        public readonly List<string> Seen = [];

        protected override void WhenTriggerEntered(Collider other) => Seen.Add($"+{other.Name}");

        protected override void WhenTriggerLeft(Collider other) => Seen.Add($"-{other.Name}");
    }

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
        Physics.Simulate(0.02f);

        AssertNear(new(speed, 0, 0), body.Velocity);
        AssertNear(new(speed * 0.04f, 0, 0), body.Position, 0.0005f);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Small_bodies_dropped_from_high_up_land_sleep_and_fall_on_when_the_ground_goes(bool asMesh)
    {
        Collider ground = Ground(Hills(0), asMesh);
        RigidBody[] bodies = [.. Enumerable.Range(0, 30).Select(i => Body<BoxCollider>(new(5 + i, 30 + i, 20)))];
        foreach (RigidBody body in bodies)
            (body.Node.LocalScale, body.Node.EulerAngles) = (Vector3.One * 0.3f, body.Position * 40);
        Frames(500);

        Assert.All(
            bodies,
            body => Assert.Equal((true, 0.15f), (body.IsSleeping(), MathF.Round(body.Position.Y * 20) / 20))
        );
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
        Physics.IgnoreCollision(ghost.GetComponent<Collider>()!, platform.GetComponent<Collider>()!);
        for (int i = 0; i < 200; i++)
        {
            platform.MovePosition(platform.Position + Vector3.Right * 0.005f);
            Frames(1);
        }

        AssertNear(new(1, 2.5f, 0), stack[2].Position, 0.15f);
        Assert.True(ghost.Position.Y < -5);
    }

    [Fact]
    public void Materials_decide_what_bounces_and_what_slides()
    {
        Box(new(0, -0.5f, 0), new(99, 1, 99));
        RigidBody ball = Body<SphereCollider>(new(0, 5, 9));
        RigidBody ice = Body<BoxCollider>(new(0, 0.5f, 0));
        RigidBody crate = Body<BoxCollider>(new(0, 0.5f, 3));
        ball.GetComponent<Collider>()!.Material = new() { Bounciness = 0.8f, BounceCombine = MaterialCombine.Maximum };
        ice.GetComponent<Collider>()!.Material = new() { Friction = 0, FrictionCombine = MaterialCombine.Minimum };
        ice.Velocity = crate.Velocity = Vector3.Right * 3;
        Frames(85);

        Assert.InRange(ball.Position.Y, 2.8f, 3.8f);
        AssertNear(new(5.1f, 0.76f, 0), new(ice.Position.X, crate.Position.X, 0), 0.15f);
    }

    [Fact]
    public void Random_changes_to_jointed_bodies_never_break_a_step()
    {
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
            SceneObject[] owners = [.. doll.Select(bone => bone.Owner)];
            for (int i = 0; i < 20; i++)
            {
                RigidBody bone = doll[random.Next(doll.Length)];
                if (bone != null && Record.Exception(() => changes[random.Next(changes.Length)](bone)) is { } error)
                    Assert.EndsWith("is out of range.", error.Message);
                Physics.Simulate(0.02f);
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
        Add<CapsuleCollider>(Vector3.Zero);
        Collider blade = Add<SphereCollider>(Vector3.Zero);
        blade.Owner.AddComponent<RigidBody>().IsKinematic = true;
        var (inZone, onBlade) = (zone.Owner.AddComponent<Sensor>(), blade.Owner.AddComponent<Sensor>());
        Frames(3);
        blade.Enabled = false;
        blade.Enabled = true;
        Frames(3);
        blade.Node.Position = new(0.9f, 0.9f, 0); // the bounds still overlap
        Frames(3);

        Assert.Equal(["+SphereCollider", "+SphereCollider", "-SphereCollider"], inZone.Seen);
        Assert.Equal(["+BoxCollider", "+BoxCollider", "-BoxCollider"], onBlade.Seen);
    }
}
