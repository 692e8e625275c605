using Stage;
using Stage.UI;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>The small helper components of view templates.</summary>
public sealed class ViewHelperTests() : GameTest
{
    private VQ_HoleMask Mask()
    {
        VQ_ViewManager.Init();
        SceneObject go = new("mask", typeof(RectNode));
        go.Node.SetParent(VQ_ViewManager.root!.Node.Find("Forward"), false);
        Frames(1);
        return go.AddComponent<VQ_HoleMask>();
    }

    private static Vector4 Hole(VQ_HoleMask mask) => mask.Material!.GetVector("_PosAndSize");

    private static float Darkness(VQ_HoleMask mask) => mask.Material!.GetColor("_Color").A;

    [Fact]
    public void The_spotlight_closes_on_a_control_and_knows_when_it_is_hit()
    {
        VQ_HoleMask mask = Mask();
        SceneObject button = new("button", typeof(RectNode));
        RectNode place = (RectNode)button.Node;
        place.SetParent(VQ_ViewManager.root!.Node.Find("Normal"), false);
        place.AnchoredPosition = new(300f, 150f);
        mask.SetHole(button, new(200f, 100f), true, 0.1f, true, 1f, 0.6f, 9f, 10f, 1f);
        Assert.Equal(0f, Darkness(mask));
        Frames(30);
        Assert.InRange(Hole(mask).Z, 210f, 1900f);
        Assert.InRange(Darkness(mask), 0.01f, 0.5f);
        Frames(30);
        Assert.True((new Vector4(300f, 150f, 200f, 100f) - Hole(mask)).SqrLength < 0.01f, Hole(mask).ToString());
        Assert.Equal(0.6f, Darkness(mask), 0.001f);

        // 1280 pixels show 1920 units.
        Assert.False(mask.isPointedHole(new(640f, 360f)));
        mask.Owner.SetActive(false);
        Assert.False(mask.isPointedHole(new(840f, 460f))); // the button below must be free
        mask.Owner.SetActive(true);
        Assert.True(mask.isPointedHole(new(840f, 460f)));
        Assert.False(mask.isPointedHole(new(840f, 460f)));
    }

    [Fact]
    public void Clearing_the_spotlight_ends_its_animation()
    {
        VQ_HoleMask mask = Mask();
        mask.SetHole(Vector2.Zero, new(3000f, 80f), true, 0f, true, 1f, 0.6f, 1f, 10f, 1f);
        Frames(10);
        mask.ResetHole();
        Frames(60);
        Assert.Equal(0f, Darkness(mask));
        mask.SetHole(new Vector2(5f, 6f), new(3000f, 80f), true, 0f, false, 1f, 0.6f, 1f, 10f, 1f);
        Frames(2);
        Assert.Equal(new Vector4(0f, 6f, 1920f, 80f), Hole(mask)); // wider than the screen: a plain bar
        Assert.Equal(0f, mask.Material!.GetFloat("_isCircle"));
    }

    [Fact]
    public void Later_effects_lie_above_earlier_ones_and_give_their_place_back()
    {
        int OrderOf(int span, out VQ_UIDepth depth)
        {
            SceneObject go = new("effect");
            MeshRenderer renderer = go.AddComponent<MeshRenderer>();
            depth = go.AddComponent<VQ_UIDepth>();
            depth.order = span;
            Frames(1);
            return renderer.SortingOrder;
        }
        Assert.Equal(11, OrderOf(10, out VQ_UIDepth first));
        Assert.Equal(16, OrderOf(5, out _));
        StageObject.DestroyNow(first.Owner);
        Assert.Equal(7, OrderOf(1, out _));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Name_plates_stand_from_far_to_near_with_the_chosen_one_on_top(bool hasRig)
    {
        SceneObject camera = new("camera") { Tag = "MainCamera" };
        SceneObject root = new("titles");
        if (hasRig)
            camera.Node.SetParent(new SceneObject("rig").Node);
        camera.AddComponent<Camera>();
        foreach (int depth in new[] { 10, 5, 20, 30 })
        {
            SceneNode title = new SceneObject(depth.ToString()).Node;
            title.SetParent(root.Node);
            title.Position = new(0f, 0f, depth);
        }
        CanvasSorting sorting = root.AddComponent<CanvasSorting>();
        sorting.SetLast(root.Node.Find("30"));
        Frames(2);
        Assert.Equal(["20", "10", "5", "30"], root.Node.Children.Select(title => title.Name));

        camera.SetActive(false); // a cut-scene has a camera of its own
        SceneObject other = new("other camera") { Tag = "MainCamera" };
        other.AddComponent<Camera>();
        other.Node.Position = new(0f, 0f, 40f);
        Frames(1);
        Assert.Equal(["5", "10", "20", "30"], root.Node.Children.Select(title => title.Name));
    }

    [Fact]
    public void A_doubled_name_hides_no_other_object_from_scripts()
    {
        SceneObject go = new("view");
        go.SetActive(false);
        VQ_UIObjectPropertyData data = go.AddComponent<VQ_UIObjectPropertyData>();
        SceneObject first = new("a");
        SceneObject last = new("b");
        data.Data = [first, new SceneObject("a"), last];
        go.SetActive(true);
        Assert.Same(first, data.Get("a"));
        Assert.Same(last, data.Get("b"));
        Assert.Null(data.Get(3));
    }

    [Fact]
    public void Three_touches_show_at_a_time()
    {
        ParticleSystem[] effects =
        [
            .. VQ_ClickFeedbackManager
                .GetInstance()
                .GetComponentsInChildren<ParticleSystem>()
                .Where(effect => effect.Node is RectNode),
        ];
        for (int i = 0; i < 4; i++)
            foreach (TouchPhase phase in new[] { TouchPhase.Began, TouchPhase.Ended })
            {
                Host.Input.FeedTouch(0, new(640 + i, 300), phase);
                Frames(1);
            }
        Assert.Equal(
            [new(0, -60), new(1, -60), new Vector2(2, -60)],
            effects.Where(effect => effect.IsPlaying).Select(effect => ((RectNode)effect.Node).AnchoredPosition)
        );
        Frames(30);
        Assert.DoesNotContain(effects, effect => effect.IsPlaying);
    }
}
