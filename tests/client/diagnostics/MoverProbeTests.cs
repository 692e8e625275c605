/*
 * Tests small movement and probe components one at a time: players, a walker, a plumb line,
 * throwing and attraction sketches, and a label that follows a point. Each test adds the component
 * with its fields set in the Add callback, feeds keys or presses a button, steps frames and
 * compares the resulting position with a worked number. MainCamera and At make the camera and the
 * bare nodes that several of them need.
 */
using Stage;
using VQScene.Divider;

namespace Client.Tests;

public sealed class MoverProbeTests : ProbeTest
{
    [Theory]
    [InlineData(60f, new[] { KeyCode.W, KeyCode.D }, 0.1f, 0f, -0.1f)]
    [InlineData(60f, new[] { KeyCode.S, KeyCode.A, KeyCode.Q }, -0.1f, 0.1f, 0.1f)]
    [InlineData(0f, new[] { KeyCode.E }, 0f, -0.1f, 0f)]
    public void The_free_player_combines_keys_as_the_camera_sees_them(
        float pitch,
        KeyCode[] keys,
        float x,
        float y,
        float z
    )
    {
        // At a yaw of 90 the camera looks along +X and its right is -Z, so W and D give 0.1 and
        // -0.1. The pitch of 60 must not tilt the step; height changes through Q and E alone.
        MainCamera().Node.EulerAngles = new(pitch, 90f, 0f);
        PlayerControl player = Add<PlayerControl>();

        Tap(keys);

        AssertNear(new(x, y, z), player.Node.Position);
    }

    [Fact]
    public void The_free_player_is_the_target_of_triggers_and_moves_by_itself_for_a_time()
    {
        SceneObject effect = new("Effect");
        effect.SetActive(false);
        Add<ParticleTrigger>(trigger => (trigger.Node.Position, trigger.m_PsRootArray) = (new(0f, 0f, 9f), [effect]));
        PlayerControl player = Add<PlayerControl>(p => (p.mMoveDir, p.mMoveTime) = (Vector3.Forward, 0.99f));

        // The 70 frames last longer than the move time of 0.99, so the player has stopped at 5.
        // That is near enough to the trigger at 9 to switch the effect on.
        Frames(70);

        AssertNear(new(0f, 0f, 5f), player.Node.Position);
        Assert.True(effect.ActiveSelf);
        Assert.True(SceneDivider.m_TargetTrans == player.Node);
    }

    [Fact]
    public void The_walker_stays_on_the_ground_at_any_fall_speed_and_turns_to_the_first_key()
    {
        // The top of the floor is at -1.05, which holds the walker near height 0. The floor is
        // just 0.1 thick, so a fast fall could carry the walker through it within one frame.
        Add<BoxCollider>(floor => (floor.Center, floor.Size) = (new(0f, -1.1f, 0f), new(50f, 0.1f, 50f)));
        CharacterControl walker = Add<CharacterControl>(added =>
        {
            added.Owner.AddComponent<CharacterController>();
            added.Owner.AddComponent<Animator>();
            added.cameraTarget = At(Vector3.Zero);
            added.cameraTarget.EulerAngles = new(0f, 90f, 0f);
        });
        // Long enough for the downward speed to reach its limit of -200 while the walker stands.
        Frames(1000);
        Assert.Equal(-200f, walker.moveDirection.Y, 0.1f);
        Assert.InRange(walker.Node.Position.Y, -0.2f, 0.2f);

        // D goes down first, yet the walker turns to 90, the direction of W for a camera facing
        // 90. Which key wins depends on the order of checking, not of pressing.
        Host.Input.FeedKey(KeyCode.D, true);
        Host.Input.FeedKey(KeyCode.W, true);
        Frames(100);
        Assert.Equal(90f, walker.Node.EulerAngles.Y, 0.1f);
        Assert.InRange(walker.Node.Position.X, 1.7f, 2f);

        Tap(KeyCode.Space);
        Frames(23);
        Assert.InRange(walker.Node.Position.Y, 1f, 1.5f);

        // W and D are still held, but A takes precedence and turns the walker to 0, the camera's
        // left.
        Host.Input.FeedKey(KeyCode.A, true);
        Frames(1);
        Assert.Equal(0f, walker.Rot_y, 0.1f);
    }

    [Fact]
    public void The_plumb_line_lands_on_layer_31_or_at_zero_while_gizmos_are_on()
    {
        // A default box is 1 high, so the hill's top is at 3 + 0.5 = 3.5. The roof above it is on
        // another layer and must be passed over.
        Add<BoxCollider>(hill => (hill.Owner.Layer, hill.Center) = (31, new(0f, 3f, 0f)));
        Add<BoxCollider>(roof => roof.Center = new(0f, 9f, 0f));
        RayLine line = Add<RayLine>();
        Frames(2);
        Assert.Equal(0f, line.Node.Position.Y);

        Assert.True(Host.Device.TrySet("ShowsGizmos", "true"));
        Frames(1);
        AssertNear(new(0f, 3.5f, 0f), line.Node.Position);
        // Beside the hill there is nothing to hit on layer 31, so the height falls back to 0 while
        // X and Z stay.
        line.Node.Position = new(5f, 7f, 6f);
        Press("AAAA");
        Assert.Equal(new(5f, 0f, 6f), line.Node.Position);
        Assert.Equal(0.1f, Time.Scale);
    }

    [Theory]
    [InlineData(0.9f, 0.9f, 0f)]
    [InlineData(4f, -3f, 2f)]
    public void Space_takes_one_step_of_the_attraction_sketch(float targetX, float x, float z)
    {
        Gizmos.Enabled = true;
        TestAttract sketch = Add<TestAttract>(s => (s.Player, s.Target) = (At(Vector3.Zero), At(new(targetX, 0f, 0f))));

        // One tap makes one step, and the three frames after it must not add another. A target at
        // 0.9 is reached exactly; with a target at 4 the player ends at -3, 0, 2.
        Tap(KeyCode.Space);
        Frames(3);

        AssertNear(new(x, 0f, z), sketch.Player!.Position);
    }

    [Fact]
    public void Space_throws_the_object_backwards_over_the_top_of_its_arc()
    {
        Test_JiFei thrown = Add<Test_JiFei>(added =>
        {
            added.Node.Position = Vector3.Right;
            // A straight curve lets the throw progress evenly, so its top, at height 5, comes
            // about halfway, near frame 49. It ends 3 units behind the start at the same height.
            added.curve = AnimationCurve.Linear(0f, 0f, 1f, 1f);
        });

        Tap(KeyCode.Space);
        Frames(49);
        Assert.Equal(5f, thrown.Node.Position.Y, 0.1f);
        Frames(60);

        AssertNear(new(1f, 0f, -3f), thrown.Node.Position);
        Assert.Equal("Set: " + thrown.Node.Position, Errors[^1]);
    }

    [Fact]
    public void The_range_follows_its_target_and_space_resets_the_arc()
    {
        SceneNode parent = At(new(5f, 0f, 0f));
        // The parent is shifted and turned, so writing the target's coordinates as local ones
        // would put the range elsewhere. The target's height of 2 must not be taken over.
        parent.EulerAngles = new(0f, 90f, 0f);
        var (range, target, shot) = (At(Vector3.Zero), At(new(1f, 2f, 3f)), At(Vector3.One));
        range.SetParent(parent);
        Add<TestRang>(rang => (rang.rangeParent, rang.range, rang.target) = (parent, range, target));
        Add<Test_ArcWithFixationPos>(arc => (arc.obj, arc.Target) = (shot, target));

        Tap(KeyCode.Space);
        Frames(1);

        AssertNear(new(1f, 0f, 3f), range.Position);
        Assert.Equal(Vector3.Zero, shot.Position);
    }

    [Theory]
    [InlineData(0f, 10f, true)]
    [InlineData(0f, -10f, false)] // Its viewport point lies inside, but it is behind the camera.
    [InlineData(90f, 10f, false)]
    public void A_label_stays_above_its_point_while_that_is_in_view(float x, float z, bool isShown)
    {
        MainCamera();
        RectNode label = Add<RectNode>();
        label.Position = new(x, 0f, z);
        label.Owner.AddComponent<Test_InView>();

        Frames(1);

        Assert.Equal(isShown, label.Owner.ActiveSelf);
        // A shown label is lifted 60 units above its point; a hidden one keeps its anchored height
        // of 0.
        Assert.Equal(isShown ? 60f : 0f, label.AnchoredPosition.Y, 0.01f);
    }

    private static Camera MainCamera() => Add<Camera>(camera => camera.Owner.Tag = "MainCamera");

    private static SceneNode At(Vector3 position)
    {
        SceneNode node = new SceneObject("Point").Node;
        node.Position = position;
        return node;
    }
}
