/*
 * Checks the life of scene objects and their components: the order of hooks, activation,
 * destruction from inside hooks, and look-ups. Most tests build a small tree of probes, register
 * actions that disturb the tree in the middle of a hook, step the host, and compare the text from
 * Probe.Take with the expected sequence. Take also empties the list, so each comparison covers
 * only what happened since the last one. A destroyed object compares equal to null while the C#
 * reference to it remains usable, which many of the assertions depend on.
 */
namespace Stage.Tests;

public sealed class SceneObjectTests : HostTest
{
    [Fact]
    public void Hooks_come_in_order_and_destruction_waits_for_the_end_of_the_frame()
    {
        SceneObject o = new("a");
        Probe probe = o.AddComponent<Probe>();
        // Adding a component to an active object runs these two hooks at once, while the start
        // hook waits for the next frame.
        Assert.Equal("a created, a enabled", Probe.Take());
        Frames(1);
        Assert.Equal("a started, a fixed, a frame, a late", Probe.Take());
        StageObject.Destroy(o);
        Assert.True(o != null);
        // The first frame still runs in full before the object goes at its end, and the second
        // must add nothing.
        Frames(2);
        Assert.Equal("a fixed, a frame, a late, a disabled, a destroyed", Probe.Take());
    }

    [Fact]
    public void What_is_destroyed_is_missing_everywhere_and_stays_so()
    {
        Probe parent = Probe.Awake("parent");
        Probe child = Probe.Awake("child", parent);
        Probe alone = Probe.Awake("alone");
        StageObject.Destroy(alone);
        StageObject.Destroy(parent.Owner, 0.05f);
        Frames(2);
        // Only the component named alone was destroyed, so its object can still be found. The
        // delayed call has seen 0.04 of its 0.05 seconds, and the third frame brings it to 0.06.
        Assert.True(alone == null && parent != null && SceneObject.Find("alone")!.GetComponent<Probe>() == null);
        Frames(1);
        Assert.True(
            parent == null
                && child == null
                && child!.Owner == null
                && SceneObject.Find("child") == null
                && ObjectTable.Find(child.InstanceId) == null
        );
        // Both compare equal to null, yet two destroyed objects are not equal to each other.
        Assert.True(parent != child);

        Probe.Take();
        (alone!.Enabled, alone.Enabled) = (false, true);
        // Calls through references to destroyed objects must neither throw nor raise a hook.
        parent!.Owner!.SetActive(true);
        Frames(1);
        Assert.Equal("", Probe.Take());
        Assert.Throws<ArgumentNullException>(() => StageObject.Instantiate(parent));
    }

    [Fact]
    public void An_inactive_parent_holds_back_the_hooks_below_it_and_its_own_then_find_the_whole_tree()
    {
        Probe parent = Probe.Asleep("p");
        Probe first = Probe.Awake("a", parent);
        Probe second = Probe.Awake("b", parent);
        int found = 0;
        // Runs before the children have had their own created hooks, and must already count all
        // three probes.
        parent.On("created", () => found = parent.GetComponentsInChildren<Probe>().Length);
        first.On("created", () => first.Node.SetParent(null)); // its sibling must not be passed over
        Frames(1);
        // The children are active themselves but hang below an inactive parent, so nothing may be
        // heard.
        Assert.Equal("", Probe.Take());
        parent.Owner.SetActive(true);
        Assert.Equal(("p created, p enabled, a created, a enabled, b created, b enabled", 3), (Probe.Take(), found));
        parent.Owner.SetActive(false);
        // Hooks for switching off go from the child up to the parent. The first probe has left the
        // tree and hears nothing, and the child keeps its own active flag.
        Assert.Equal(("b disabled, p disabled", true), (Probe.Take(), second.Owner.ActiveSelf));
    }

    [Fact]
    public void Last_hooks_still_reach_the_children_and_can_save_one()
    {
        Probe parent = Probe.Awake("p");
        Probe lost = Probe.Awake("lost", parent);
        Probe saved = Probe.Awake("saved", parent);
        bool reached = false;
        parent.On(
            "destroyed",
            () =>
            {
                // The parent's last hook runs while its children still exist, so a child that is
                // moved out here escapes the destruction.
                reached = lost != null;
                saved.Node.SetParent(null);
            }
        );
        StageObject.DestroyNow(parent.Owner);
        Assert.True(reached && lost == null && saved.IsActiveAndEnabled);
    }

    /// <summary>
    /// Each row ends the probe from within one of its own hooks. What had not happened yet is left
    /// out: a probe destroyed while being created was never enabled, so it hears no disabled hook.
    /// The last two hooks come once each, even when one of them asks for the destruction again.
    /// </summary>
    [Theory]
    [InlineData("created", "a created, a destroyed")]
    [InlineData("enabled", "a created, a enabled, a disabled, a destroyed")]
    [InlineData("started", "a created, a enabled, a started, a disabled, a destroyed")]
    [InlineData("frame", "a created, a enabled, a started, a fixed, a frame, a disabled, a destroyed")]
    [InlineData("disabled", "a created, a enabled, a started, a fixed, a frame, a late, a disabled, a destroyed")]
    [InlineData("destroyed", "a created, a enabled, a started, a fixed, a frame, a late, a disabled, a destroyed")]
    public void A_hook_may_destroy_what_it_hangs_below(string hook, string heard)
    {
        SceneObject parent = new("p");
        Probe probe = Probe.Asleep("a", parent.Node).On(hook, () => StageObject.DestroyNow(parent));
        probe.Owner.SetActive(true);
        Frames(1);
        // Sets off the last two rows, whose hooks do not run during the frame. In the others the
        // probe is already gone and the call must do nothing.
        StageObject.DestroyNow(probe);
        Assert.Equal(heard, Probe.Take());
        Assert.True(parent == null && probe.Owner == null && Scenes.SceneManager.ActiveScene.RootCount == 0);
        Assert.Empty(Log);
    }

    [Fact]
    public void A_child_goes_with_its_parent_although_a_last_hook_gives_it_a_rectangle()
    {
        SceneObject parent = new("p");
        Probe first = Probe.Awake("a", parent.Node);
        Probe second = Probe.Awake("b", parent.Node);
        // This swaps the sibling's node while the parent's children are being destroyed, and the
        // sibling must not be missed because of it.
        first.On("destroyed", () => second.Owner.UseRectNode());
        StageObject.DestroyNow(parent);
        Assert.True(second == null);
    }

    [Theory]
    [InlineData("created")]
    [InlineData("started")]
    [InlineData("frame")]
    [InlineData("destroyed")]
    public void An_error_in_a_hook_is_logged_and_everything_goes_on(string hook)
    {
        Probe bad = Probe.Asleep("bad").On(hook, () => throw new InvalidOperationException("on purpose"));
        bad.Owner.SetActive(true);
        Probe.Awake("good");
        StageObject.Destroy(bad.Owner);
        Frames(1);
        // The failing probe must keep receiving its later hooks, and the good one must not lose
        // its turn. Only the end is compared, since the earlier hooks are not the point here.
        Assert.EndsWith("bad frame, good frame, bad late, good late, bad disabled, bad destroyed", Probe.Take());
        Assert.Equal([(LogKind.Exception, "InvalidOperationException: on purpose")], Log);
    }

    [Fact]
    public void Look_ups_go_depth_first_and_pass_over_what_is_switched_off()
    {
        Probe root = Probe.Awake("root");
        Probe twin = Probe.Awake("arm", root);
        Probe off = Probe.Asleep("off", twin);
        Probe arm = Probe.Awake("arm", root);
        Probe hand = Probe.Awake("hand", arm);
        hand.Tag = "Player";
        // The base type matches each probe. The inactive one is passed over, and the first arm
        // comes before the second with the hand below it.
        Assert.Equal([root, twin, arm, hand], root.GetComponentsInChildren(typeof(Behaviour)));
        Assert.Equal([root, twin, off, arm, hand], StageObject.FindAll<Probe>(true));
        Assert.Equal([hand, arm, root], hand.GetComponentsInParent<Probe>());
        // The search starts at the object itself, but that one is inactive, so the parent is the
        // first match.
        Assert.Same(twin, off.GetComponentInParent<Probe>());
        Assert.Same(hand, hand.GetComponent(nameof(ScriptComponent)));
        Assert.Same(hand, hand.Owner.GetOrAddComponent(typeof(Probe)));
        Assert.Same(off.Node, root.Node.Find("arm/off"));
        Assert.All(
            [
                SceneObject.Find("hand"),
                SceneObject.Find("arm/hand"),
                SceneObject.Find("/root/arm/hand"),
                SceneObject.FindWithTag("Player"),
            ],
            o => Assert.Same(hand.Owner, o)
        );
        // These fail because the object is inactive, is not a root, is not a direct child, or
        // differs in case.
        Assert.All(["off", "/arm", "root/hand", "Hand", ""], path => Assert.Null(SceneObject.Find(path)));
    }

    [Fact]
    public void A_node_keeps_its_object_and_never_hangs_below_itself()
    {
        Probe parent = Probe.Awake("p");
        Probe child = Probe.Awake("c", parent);
        Assert.Throws<ArgumentException>(() => parent.Node.SetParent(child.Node));
        // A node cannot be destroyed apart from its object, so the call must leave both the node
        // and its parent link in place.
        StageObject.DestroyNow(child.Node);
        Assert.True(child.Node != null && child.Node.Parent == parent.Node);
    }
}
