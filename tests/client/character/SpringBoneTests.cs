using Ribbon;
using Stage;

namespace Client.Tests;

public sealed class SpringBoneTests() : HostTest(Actors.Content.Value)
{
    /// <summary>A chain of bones that are one metre long and hang down from the origin.</summary>
    private SpringManagerExtend Hang(int bones, Action<SpringManagerExtend>? change = null)
    {
        SceneObject owner = new("Owner");
        owner.SetActive(false);
        SceneNode last = owner.Node;
        for (int i = 0; i <= bones; i++)
            last = Child(last, $"Bone{i}", i == 0 ? Vector3.Zero : -Vector3.Up);
        SpringManagerExtend manager = owner.AddComponent<SpringManagerExtend>();
        manager._ListRibbonBoneData.Add(new() { m_BeginBone = owner.Node.GetChild(0) });
        manager._StiffnessCurve = AnimationCurve.Linear(2, 0.5f, 4, 0.1f);
        manager._DragCurve = AnimationCurve.Constant(0, 1, 0.25f);
        change?.Invoke(manager);
        owner.SetActive(true);
        Frames(1);
        return manager;
    }

    private static SceneNode Child(SceneNode parent, string name, Vector3 position)
    {
        SceneNode child = new SceneObject(name).Node;
        child.SetParent(parent, false);
        child.LocalPosition = position;
        return child;
    }

    private static float Swing(SpringManagerExtend manager) =>
        Maths.DeltaAngle(0, manager.Bone("Bone0").LocalEulerAngles.Z);

    [Theory]
    [InlineData(3, true, "1.0/0.5 0.6/0.5 0.2/0.5")]
    [InlineData(1, true, "1.0/0.5")]
    [InlineData(2, false, "1.0/0.4 0.2/0.4")]
    public void The_curves_are_stretched_over_the_chain(int bones, bool hasDrag, string forces)
    {
        SpringManagerExtend manager = Hang(bones, manager => manager._DragCurve = hasDrag ? manager._DragCurve : new());
        Assert.Equal(forces, string.Join(' ', manager.GetComponentsInChildren<SpringBoneExtend>().Select(Forces)));

        SpringBoneExtend own = manager.GetComponentInChildren<SpringBoneExtend>()!;
        (own.isUseEachBoneForceSettings, own.stiffnessForce, own.dragForce) = (true, 7, 0);
        manager.InitAllBone();
        Assert.Equal("7.0/0.0", Forces(own));

        static string Forces(SpringBoneExtend bone) => $"{bone.stiffnessForce:F1}/{bone.dragForce:F1}";
    }

    [Theory]
    [InlineData(1, -26.57, -5.3)]
    [InlineData(0.4, -10.62, -2.12)]
    public void The_tip_trails_a_move_and_comes_to_rest(float ratio, float first, float second)
    {
        SpringManagerExtend manager = Hang(1, manager => manager._DynamicRatio = ratio);
        manager.Node.Position = new(1, 0, 0);
        foreach (float angle in (float[])[first, second])
        {
            Frames(1);
            Assert.Equal(angle, Swing(manager), 0.05f);
        }
        manager.Node.Position = new(float.NaN, 0, 0);
        Frames(1);
        manager.Node.Position = Vector3.Zero;
        Frames(50);
        Assert.Equal(0, Swing(manager), 0.05f);
    }

    [Fact]
    public void A_character_that_appears_elsewhere_does_not_drag_its_tips_along()
    {
        SpringManagerExtend manager = Hang(1);
        manager.Owner.SetActive(false);
        manager.Owner.SetActive(true);
        manager.Node.Position = new(30, 0, 0);
        Frames(1);
        Assert.Equal(0, Swing(manager), 0.05f);
    }

    [Fact]
    public void A_row_of_spheres_pushes_the_tip_aside()
    {
        SpringManagerExtend manager = Hang(
            1,
            manager =>
            {
                SceneNode leg = Child(manager.Node, "Leg", new(0.1f, 0.5f, 0));
                Child(leg, "Knee", -Vector3.Up);
                manager._ListCollider.Add(
                    new()
                    {
                        _BoneCollider = leg,
                        _Count = 3,
                        _AxisOffset = 0.5f,
                    }
                );
            }
        );
        Frames(20);
        SpringColliderExtend row = manager._ListAllCollider.Single()!;
        Assert.Equal(0.3f, Vector3.Distance(manager.Bone("Bone1").Position, row.GetColliderPos(2)), 0.03f);
        row.Node.LocalScale = Vector3.One * 2;
        Assert.Equal([-1.5f, -2.5f, -3.5f, 0], Enumerable.Range(0, 4).Select(i => row.GetColliderPos(i).Y));
    }

    [Fact]
    public void Running_lessens_the_swing_and_freezing_states_stop_it_until_the_last_is_left()
    {
        PlayableAnimator actor = Actors.New<PlayableAnimator>("Plain");
        SpringManagerExtend manager = actor.GetComponent<SpringManagerExtend>()!;
        SceneNode braid = actor.Bone("Braid0");
        Frames(1);
        actor.SetFloat("RunSpeed", 1);
        Frames(10);
        Assert.Equal(0.4f, manager.GetDynamicRatio());
        actor.SetFloat("RunSpeed", 0);
        actor.Play("Sit");
        Frames(1);
        manager.Clear();
        actor.GetComponent<Animator>()!.CrossFadeInFixedTime("Sleep", 0.1f);
        for (int frame = 0; frame < 10; frame++, Frames(1))
            actor.Node.Translate(1, 0, 0);
        Assert.Equal(Quaternion.Identity, braid.LocalRotation);

        actor.Play("Idle");
        Frames(2);
        Assert.True(manager.Enabled);
        Assert.Equal(1, manager.GetDynamicRatio());
        Assert.InRange(Quaternion.Angle(Quaternion.Identity, braid.LocalRotation), 0, 1);
    }
}
