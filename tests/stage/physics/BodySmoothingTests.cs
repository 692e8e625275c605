/*
 * Compares what is shown of a moving body with what the simulation holds, when frames and fixed
 * steps differ in length. A test sets the frame length through Host.Clock.Step, lets frames pass
 * with Frames, then reads the node (the shown pose), the body (the simulated pose) and the bounds
 * of the collider. Hook lets a test run its own code inside a fixed step or a trigger event.
 */
using Stage;
using static Stage.Tests.Props;

namespace Stage.Tests;

/// <summary>Frames and fixed steps rarely coincide. What is shown moves evenly all the same.</summary>
public sealed class BodySmoothingTests : HostTest
{
    [Theory]
    [InlineData(30, 1)]
    [InlineData(60, 1)]
    [InlineData(144, 1)]
    [InlineData(60, 0.2f)]
    public void A_followed_body_covers_the_same_distance_in_each_frame(int rate, float timeScale)
    {
        (Host.Clock.Step, Time.Scale) = (1f / rate, timeScale);
        RigidBody ball = Body<SphereCollider>(Vector3.Zero);
        (ball.UseGravity, ball.Velocity, ball.AngularVelocity) = (false, new(6, 0, 0), new(0, 1, 0));
        Mover ferry = Add<Mover>(new(0, 5, 0));
        (ferry.Speed, ferry.Turn) = (new(6, 0, 0), 60);
        RigidBody cabin = Body<BoxCollider>(new(0, 8, 0));
        // A body below another body. It sits on the axis that the ball turns about, so the turning
        // leaves its X alone, and it must cover its own 6 per second without the ball's being
        // added.
        cabin.Node.SetParent(ball.Node);
        (cabin.UseGravity, cabin.Velocity) = (false, new(6, 0, 0));
        // These frames pass unmeasured, so that the comparison starts in steady motion.
        Frames(rate);

        SceneNode[] nodes = [ball.Node, ferry.Node, cabin.Node];
        for (int i = 0; i < rate; i++)
        {
            var last = Array.ConvertAll(nodes, node => (node.Position.X, node.EulerAngles.Y));
            Frames(1);
            foreach (var (node, (x, angle)) in nodes.Zip(last))
                Assert.Equal(6f * timeScale / rate, node.Position.X - x, 0.0002f);
            // DeltaAngle copes with the wrap at 360 degrees. At 60 frames and a scale of 0.2, the
            // ferry turns 0.2 degrees per frame.
            Assert.Equal(60f * timeScale / rate, Maths.DeltaAngle(last[1].Item2, ferry.Node.EulerAngles.Y), 0.01f);
        }
    }

    [Fact]
    public void Colliders_stay_where_the_simulation_has_them()
    {
        Host.Clock.Step = 0.005f;
        RigidBody ball = Body<SphereCollider>(Vector3.Zero);
        (ball.UseGravity, ball.Velocity) = (false, new(50, 0, 0));
        ball.AngularVelocity = new(0, 0, 3);
        BoxCollider arm = Box(new(0, 2, 0), Vector3.One);
        arm.Node.SetParent(ball.Node);
        Frames(101);

        // The node trails the body: 0.75 at a speed of 50 is 0.015 s of travel.
        Assert.Equal(0.75f, ball.Position.X - ball.Node.Position.X, 0.02f);
        // Worked out from the simulated pose; the node's pose would put the arm 0.75 too far back.
        Vector3 armAt = ball.Position + ball.Rotation * new Vector3(0, 2, 0);
        AssertNear(armAt, arm.Bounds.Center, 0.01f);
        AssertNear(ball.Position, ball.GetComponent<Collider>()!.Bounds.Center, 0.001f);
        arm.Size *= 1.5f; // it is placed again, between two steps
        AssertNear(armAt, arm.Bounds.Center, 0.01f);
    }

    /// <summary>In a frame's hooks, in a fixed step's, and in a trigger's, where the body has just been moved.</summary>
    [Theory]
    [InlineData("frame")]
    [InlineData("step")]
    [InlineData("trigger")]
    public void Code_can_put_a_moving_body_elsewhere_at_any_moment(string moment)
    {
        // Left alone, the ball would reach 7 in a hundred frames of 0.007 s. Sent back near 5, it
        // ends near 2, inside the range checked below.
        Host.Clock.Step = 0.007f;
        RigidBody ball = Body<SphereCollider>(Vector3.Zero);
        (ball.UseGravity, ball.Velocity) = (false, new(10, 0, 0));
        Vector3 spawn = new(0, 100, 0);
        Action respawn = () => ball.Node.Position = spawn;
        if (moment == "trigger")
        {
            Box(new(6, 0, 0), Vector3.One).IsTrigger = true;
            ball.Owner.AddComponent<Hook>().Entered = respawn;
        }
        else if (moment == "step")
            ball.Owner.AddComponent<Hook>().Step = () => respawn = ball.Position.X > 5 ? Run(respawn) : respawn;

        for (int i = 0; i < 100; i++)
        {
            Frames(1);
            if (moment != "frame" || i != 70)
                continue;
            respawn();
            // No frame runs after the move, so the collider must follow the node at once.
            AssertNear(spawn, ball.GetComponent<Collider>()!.Bounds.Center, 0.001f);
        }
        Assert.Equal(100, ball.Position.Y);
        Assert.Equal(100, ball.Node.Position.Y);
        Assert.InRange(ball.Position.X, 0, 5);

        // Hands the action back, so that calling it fits into the conditional expression that
        // reassigns respawn.
        static Action Run(Action action)
        {
            action();
            return action;
        }
    }

    [Fact]
    public void Pushing_the_node_along_in_each_frame_does_not_hold_up_a_fall()
    {
        Host.Clock.Step = 1 / 60f;
        RigidBody ball = Body<SphereCollider>(Vector3.Zero);
        for (int i = 0; i < 60; i++)
        {
            // This also writes back the shown height. If that replaced the simulated one, the fall
            // would lose ground in each frame.
            ball.Node.Position += Vector3.Right / 60;
            Frames(1);
        }
        Assert.Equal(-4.9f, ball.Position.Y, 0.2f);
    }

    [Fact]
    public void While_time_stands_still_so_does_everything_shown()
    {
        Host.Clock.Step = 1 / 60f;
        RigidBody ball = Body<SphereCollider>(Vector3.Zero);
        // Repeated so that the pause catches the ball at different moments between two fixed
        // steps.
        for (int i = 0; i < 12; i++)
        {
            Time.Scale = 1;
            Frames(1);
            Time.Scale = 0;
            Vector3 place = ball.Node.Position;
            Frames(3);
            Assert.Equal(place, ball.Node.Position);
        }
    }

    /// <summary>
    /// A delegate left null is skipped, so a test sets only the one it needs.
    /// </summary>
    private sealed class Hook : ScriptComponent
    {
        public Action? Step;
        public Action? Entered;

        protected override void EachFixedStep() => Step?.Invoke();

        protected override void WhenTriggerEntered(Collider other) => Entered?.Invoke();
    }
}
