/*
 * Builds graphs of clips, mixers and state machines that pose a puppet through its animator, and
 * checks the blended bones. Clip and Mix make the nodes, CreateOutput ties the last one to an
 * animator, and then the graph is either evaluated once or played along with the frames. The clips
 * hold plain numbers, so an expected value is the weighted mean of its inputs. Where a graph
 * leaves weight over or is destroyed, the animator's own controller supplies the pose.
 */
using Stage.Animation;

namespace Stage.Tests;

public sealed class ClipGraphTests()
    : AnimationTest(("Moves.asset.json", Moves), Turned("Left", -170), Turned("Right", 170))
{
    private const string Moves = """
        { "class": "AnimatorController",
          "Layers": [{ "States": [{ "Name": "Idle", "Clip": "Ten" }, { "Name": "Loop", "Clip": "Loop" }] }] }
        """;

    private readonly ClipGraph graph = new();

    /// <summary>
    /// One pose that turns Leg about the y axis is the whole clip, so the angle is the same at any
    /// time.
    /// </summary>
    private static (string, string) Turned(string name, int degrees) =>
        (
            name + ".asset.json",
            $$"""{ "class": "AnimationClip", "Poses": [{ "Turn": { "Leg": [0, {{degrees}}] } }] }"""
        );

    private ClipNode Clip(string name) => graph.CreateClip(Load<AnimationClip>(name));

    private static T Mix<T>(T mixer, params (GraphNode Node, float Weight)[] inputs)
        where T : MixerNode
    {
        // An input's place in the list is its port, and ports beyond the list stay empty.
        foreach (var (port, (node, weight)) in inputs.Index())
        {
            mixer.Connect(port, node);
            mixer.SetInputWeight(port, weight);
        }
        return mixer;
    }

    /// <summary>
    /// The first row is 0.75 * 20 + 0.25 * 100 = 40. In the last one half the weight is missing and
    /// goes to Idle: 0.5 * 20 + 0.5 * 10 = 15.
    /// </summary>
    [Theory]
    [InlineData(0.75f, 0.25f, 40f)]
    [InlineData(1f, 1f, 60f)] // Too much weight is normalized.
    [InlineData(0.5f, 0f, 15f)] // With too little, the animator's own state machine shows through.
    public void A_mixer_blends_by_weight(float first, float second, float expected)
    {
        graph.CreateOutput(
            AddAnimator("Moves"),
            Mix(graph.CreateMixer(3), (Clip("Twenty"), first), (Clip("Hundred"), second))
        );
        graph.Evaluate();
        Near(expected, Leg);
    }

    [Fact]
    public void An_overweight_mixer_takes_only_its_share_of_the_one_above()
    {
        // The inner mixer comes to 60, and half of that plus half of 10 is 35. If its weights were
        // passed on as they are, three equal shares would give 43.3.
        MixerNode inner = Mix(graph.CreateMixer(2), (Clip("Twenty"), 1f), (Clip("Hundred"), 1f));
        graph.CreateOutput(AddAnimator(), Mix(graph.CreateMixer(2), (inner, 0.5f), (Clip("Ten"), 0.5f)));
        graph.Evaluate();
        Near(35f, Leg);
    }

    [Fact]
    public void Rotations_blend_the_short_way()
    {
        graph.CreateOutput(AddAnimator(), Mix(graph.CreateMixer(2), (Clip("Left"), 0.5f), (Clip("Right"), 0.5f)));
        graph.Evaluate();
        // The mean of the numbers -170 and 170 would be 0, facing the other way.
        Near(180, Puppet.Node.Find("Leg")!.EulerAngles.Y);
    }

    [Fact]
    public void A_layer_mixer_plays_a_clip_on_the_upper_body_over_a_state_machine()
    {
        Animator animator = AddAnimator("Moves");
        StateMachineNode machine = graph.CreateStateMachine(animator.Controller!);
        LayerMixerNode layers = Mix(graph.CreateLayerMixer(2), (machine, 1), (Clip("Hundred"), 1));
        layers.SetMask(1, Load<BodyMask>("Upper"));
        graph.CreateOutput(animator, layers);
        graph.Play();
        machine.Machine.Play(Animator.StringToHash("Loop"));
        animator.ApplyRootMotion = true;
        animator.Speed = 2;
        Frames(2);

        // Two frames at double speed are 0.4 seconds of Loop, in which the root moves 0.8. The
        // mask keeps Hundred off the leg.
        Near(0.4f, Leg);
        Near(100, Arm);
        Near(0.8f, Puppet.Node.Position.Z);
        // Only the graph's machine was sent to Loop, so the animator reports the state of that
        // machine and not of its own.
        Assert.True(animator.GetCurrentAnimatorStateInfo(0).IsName("Loop"));

        graph.Destroy();
        Frames(1);
        Assert.False(graph.IsValid || machine.IsValid || layers.IsValid);
        // With the graph gone, the animator's own Idle poses the arm again.
        Near(10, Arm);
    }

    [Fact]
    public void Nodes_keep_their_own_time_and_leave_their_port_when_destroyed()
    {
        ClipNode clip = Clip("Once");
        MixerNode mixer = Mix(graph.CreateMixer(1), (clip, 1));
        graph.CreateOutput(AddAnimator(), mixer);
        graph.Play();
        clip.Speed = 3;
        Frames(1);
        clip.Pause();
        Frames(5);
        // One frame at triple speed gives 0.3, and the pause holds it for five more. A paused clip
        // still shows a time that is set by hand.
        Near(0.3f, Leg);
        clip.Time = 0.9;
        Frames(1);
        Near(0.9f, Leg);
        Assert.Equal("start quarter", Events);
        // A mixer can't be its own input, since evaluating it would never end.
        Assert.Throws<ArgumentException>(() => mixer.Connect(0, mixer));

        clip.Destroy();
        Frames(1);
        Assert.Null(mixer.GetInput(0));
        Near(0, Leg);
    }

    [Fact]
    public void A_manual_graph_stands_still_until_its_clips_are_moved()
    {
        ClipGraph manual = new(GraphClock.Manual);
        ClipNode clip = manual.CreateClip(Load<AnimationClip>("Once"));
        manual.CreateOutput(AddAnimator(), clip);
        manual.Play();
        clip.MoveTo(0.5);
        Frames(3);

        Near(0.5f, Leg);
        // The move from 0 to 0.5 passes two marks. The frames after it neither advance the clip
        // nor send them again.
        Assert.Equal("start quarter", Events);
    }
}
