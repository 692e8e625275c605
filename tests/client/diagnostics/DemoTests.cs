/*
 * Opens the workshop's scenes from the repository's real content and works their demos through
 * buttons, fields and frames. Open loads a scene and returns the component under test; the tests
 * then compare positions, animator states, object sets or logged lines with what the demo should
 * produce. Some demos report through the error log, so Errors serves there as their output, while
 * elsewhere it has to be empty. Content is packed once and shared by the tests.
 */
using AreaTrigger;
using AS;
using FaceShaping;
using Stage;
using Stage.Scenes;
using Stage.UI;
using Stage.UIEvents;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>Checks what the demos do in the workshop's own scenes.</summary>
public sealed class DemoTests() : ProbeTest(Content.Value)
{
    private static readonly Lazy<string> Content = new(() =>
    {
        _ = typeof(Entry).Assembly; // Content is checked against the classes that are loaded.
        string[] sources = ["content/boot", "sample", "tools/workshop"];
        return PackedContent.From(_ => { }, Array.ConvertAll(sources, Repository.File));
    });

    [Fact]
    public void The_beams_of_the_list_are_stopped_together_and_leave_the_single_one()
    {
        var demo = Open<LinkEffectControllerDemo>("Beams");

        // Stopping comes first to show that an empty list is accepted. Then one single beam is
        // started, and two presses of the list button bring four more.
        Press("Stop LinkEffectes", "Start LinkEffect", "Start LinkEffectes", "Start LinkEffectes");
        Assert.Equal(demo.keyList, demo.m_Controller!.linkEffectDataDic.Keys);
        Assert.Equal(4, demo.keyList.Count);
        Press("Stop LinkEffectes");

        Assert.Empty(demo.keyList);
        Assert.Empty(demo.m_Controller.linkEffectDataDic);
        // The single beam keeps its mesh, since stopping the list must not touch it.
        Assert.True(demo.m_Controller.m_TempLinkMesh != null);
        Assert.True(demo.m_LinkEffectMat != null, "The beams must destroy copies only.");
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(0.39f, 1.4f, "IdleSpecial")]
    [InlineData(0f, 0f, "Run")]
    public void Each_run_with_after_images_begins_at_the_first_position(float seconds, float way, string state)
    {
        var demo = Open<MotionShadowDemo>("Beams");
        Vector3 start = demo.Node.Position;
        demo.m_MoveTime = seconds;

        demo.StartMotionShadow();
        Frames(10);
        // Started again after ten frames, when the first run has already moved the figure. Without
        // a return to the first position the distance would be more than 1.4. With a time of zero
        // the figure does not move and stays in Run.
        demo.StartMotionShadow();
        Frames(25);

        AssertNear(start + Vector3.Right * way, demo.Node.Position);
        Assert.True(demo.GetComponent<Animator>()!.GetCurrentAnimatorStateInfo(0).IsName(state));
    }

    [Fact]
    public void The_spring_test_moves_ahead_only_between_its_two_buttons()
    {
        SceneNode figure = Open<Ribbon.SpringSystemTest>("Beams").Node;
        Vector3 start = figure.Position;

        Press("Start Move", "Stop Move");
        // These frames come after Stop Move, so any further motion would push the figure past the
        // 0.3 it covers between the buttons.
        Frames(10);

        AssertNear(start + Vector3.Right * 0.3f, figure.Position);
    }

    [Fact]
    public void A_part_that_is_worn_again_is_not_cloned_again()
    {
        Open<Entry>("Wardrobe");
        CharacterElement[] first = StageObject.FindAll<CharacterElement>();
        Assert.Equal(4, first.Length);

        Press("Bob");
        // Changing the hair adds exactly one element that was not there before.
        Assert.Single(StageObject.FindAll<CharacterElement>().Except(first));
        Press("Ponytail");

        // Back at the first hair, the same four objects are in use, not new clones. Sets are
        // compared because the search order may differ.
        Assert.Equal(first.ToHashSet(), StageObject.FindAll<CharacterElement>().ToHashSet());
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_generated_role_keeps_the_renderers_of_its_parts_and_nothing_else()
    {
        Open<Entry2>("Assembly");
        SceneObject[] before = SceneManager.ActiveScene.GetRootObjects();

        // The first Play comes before there is a role and must raise no error; the second one sets
        // the new role running.
        Press("Play", "Generate Role", "Play");

        // Comparing with the roots taken before leaves one object, so the parts used for building
        // it may not stay behind in the scene.
        SceneObject role = Assert.Single(SceneManager.ActiveScene.GetRootObjects().Except(before));
        AssertNear(new(0f, -1.5f, -4.74f), role.Node.Position);
        Assert.Equal(3, role.GetComponentsInChildren<SkinnedRenderer>().Length);
        Assert.True(role.GetComponent<Animator>()!.GetCurrentAnimatorStateInfo(0).IsName("Run"));
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(20, 0f)]
    [InlineData(75, 50f)]
    [InlineData(100, 100f)]
    public void The_upper_half_of_the_slider_weighs_both_chin_shapes(int slider, float weight)
    {
        var demo = Open<Face_Test>("Assembly");

        // Up to the middle the weight is 0; above it, it is twice the distance from 50, so 75
        // gives (75 - 50) * 2 = 50 and 100 gives 100.
        demo.xb = slider;
        Frames(1);

        Assert.Equal((weight, weight), (demo.smr!.GetBlendShapeWeight(0), demo.smr.GetBlendShapeWeight(1)));
    }

    [Fact]
    public void The_demo_action_logs_entering_and_leaving()
    {
        SceneNode walker = new SceneObject("Walker").Node;
        // Names the walker as the node whose position the areas check; this comes before the area
        // is added.
        AreaTriggerController.InitController(walker);
        Add<AreaTriggerController>(area => (area.m_Trigger, area.m_Action) = (new TriggerSphere(), new ActionDemo()));

        // The first position lies inside the sphere and the second outside, so the action logs one
        // entry and one exit.
        foreach (float x in (float[])[0.5f, 3f])
        {
            walker.Position = Vector3.Right * x;
            Frames(2);
        }

        Assert.Equal(["DoInAction -------------------", "DoOutAction -------------------"], Errors);
    }

    [Theory]
    [InlineData("")]
    [InlineData("a/b/c", "a\\b", "c")]
    public void Paths_are_joined_with_forward_slashes(string path, params string[] parts) =>
        Assert.Equal(path, TextureCombine.PathCombine(parts));

    [Fact]
    public void Leaving_the_view_is_logged_and_hides_the_label_for_good()
    {
        SceneNode flyer = Open<Test_BecameInvisible>("Flyer").Node;

        // Height 99 is out of the camera's view and height 1 is back inside. The log shows the
        // return, yet the label stays hidden.
        foreach (float height in (float[])[99f, 1f])
        {
            flyer.Position = Vector3.Up * height;
            Frames(2);
        }

        Assert.Equal(["Flyer   显示", "Flyer   隐藏", "Flyer   显示"], Errors);
        Assert.False(flyer.Find("Sign/Label")!.Owner.ActiveSelf);
    }

    [Fact]
    public void The_test_view_hands_its_controls_events_to_a_subclass()
    {
        HearingView view = VQ_ViewManager.Open<HearingView>()!;
        VQ_UIListView list = view.GetComponentInChildren<VQ_UIListView>()!;

        list.AddData("first");
        // The list needs some frames to build its cell; before that GetCell has nothing to click.
        Frames(3);
        view.GetComponentInChildren<Toggle>()!.IsOn = true;
        list.GetCell(0)!.OnPointerClick(new(EventSystem.Current!));

        // Distinct drops repeats, as a cell may be initialised more than once, but keeps the order
        // of first hearing.
        Assert.Equal(["init first", "toggle True", "click first"], view.Heard.Distinct());
        Assert.Equal("cellBut", BaseUITestView.TVTestListView.Get(list.GetCell(0)!)._cellBut!.Name);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_test_button_is_smaller_while_it_is_pressed()
    {
        VQ_UIButton button = Open<Test_UIButton>("TestView").GetComponent<VQ_UIButton>()!;

        // The handlers are invoked directly, without a pointer; the frames after each let the
        // change of scale finish.
        button.OnButtonPointerDown!.Invoke();
        Frames(3);
        Assert.Equal(0.92f, button.Node.LocalScale.X, 0.001f);
        button.OnButtonPointerUp!.Invoke();
        Frames(3);
        Assert.Equal(1f, button.Node.LocalScale.X, 0.001f);
    }

    /// <summary>
    /// Loads a scene and steps two frames, so that its components have started before one is looked
    /// up. If the scene has no such component the result is null despite the annotation.
    /// </summary>
    private T Open<T>(string scene)
        where T : Component
    {
        SceneManager.LoadScene(scene);
        Frames(2);
        return StageObject.FindOne<T>()!;
    }

    /// <summary>
    /// Notes each event with its data in one list, so that the test can check both the content and
    /// the order.
    /// </summary>
    public sealed class HearingView : UITestView
    {
        public List<string> Heard { get; } = [];

        public override void OnValueChange(SceneObject go, float number, int index, bool isOn, string text) =>
            Heard.Add("toggle " + isOn);

        public override void OnListViewInit(VQ_ListViewBase list, VQ_UIListViewCell? cell, object? data, int index) =>
            Heard.Add("init " + data);

        public override void OnListViewCellClick(
            VQ_UIListView list,
            VQ_UIListViewCell? cell,
            SceneObject? target,
            int index,
            object? data
        ) => Heard.Add("click " + data);
    }
}
