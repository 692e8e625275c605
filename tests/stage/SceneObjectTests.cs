using Stage;
using Tests;

namespace Stage.Tests;

public sealed class SceneObjectTests : HostTest
{
    private static readonly List<string> Heard = [];

    private sealed class Listener : ScriptComponent
    {
        protected override void WhenCreated() => Heard.Add("created");
        protected override void WhenEnabled() => Heard.Add("enabled");
        protected override void WhenStarted() => Heard.Add("started");
        protected override void EachFrame() => Heard.Add("frame");
        protected override void EachLateFrame() => Heard.Add("late");
        protected override void WhenDisabled() => Heard.Add("disabled");
        protected override void WhenDestroyed() => Heard.Add("destroyed");
    }

    public SceneObjectTests() => Heard.Clear();

    [Fact]
    public void Hooks_come_in_order_and_destruction_waits_for_the_end_of_the_frame()
    {
        SceneObject o = new("one");
        Listener listener = o.AddComponent<Listener>();
        Assert.Equal(["created", "enabled"], Heard);
        Frames(1);
        StageObject.Destroy(o);
        Assert.True(o != null);
        Frames(1);
        Assert.Equal(["created", "enabled", "started", "frame", "late", "frame", "late", "disabled", "destroyed"], Heard);
        Assert.True(o == null);
        Assert.True(listener == null);
    }

    [Fact]
    public void An_inactive_parent_holds_back_the_hooks_below_it()
    {
        SceneObject parent = new("parent"), child = new("child");
        child.Node.SetParent(parent.Node);
        parent.SetActive(false);
        child.AddComponent<Listener>();
        Frames(1);
        Assert.Empty(Heard);
        parent.SetActive(true);
        Assert.Equal(["created", "enabled"], Heard);
    }

    [Fact]
    public void An_error_in_a_hook_is_logged_and_the_frame_goes_on()
    {
        new SceneObject("bad").AddComponent<Failing>();
        new SceneObject("good").AddComponent<Listener>();
        Frames(1);
        Assert.Contains("frame", Heard);
        Assert.Contains(Log, line => line.Kind == LogKind.Exception && line.Text.Contains("on purpose"));
    }

    private sealed class Failing : ScriptComponent
    {
        protected override void EachFrame() => throw new InvalidOperationException("on purpose");
    }

    [Fact]
    public void A_routine_takes_its_first_step_inside_the_start_call_and_ends_with_its_object()
    {
        SceneObject o = new("runner");
        int steps = 0;
        System.Collections.IEnumerator Count()
        {
            while (true) { steps++; yield return new WaitForSeconds(0.1f); }
        }
        o.AddComponent<Listener>().StartRoutine(Count());
        Assert.Equal(1, steps);
        Frames(6);
        Assert.Equal(2, steps);
        StageObject.Destroy(o);
        Frames(20);
        Assert.Equal(2, steps);
    }

    [Fact]
    public void Reparenting_keeps_the_place_in_the_world_when_asked()
    {
        SceneObject parent = new("parent"), child = new("child");
        parent.Node.Position = new(1, 2, 3);
        parent.Node.EulerAngles = new(0, 90, 0);
        parent.Node.LocalScale = new(2, 2, 2);
        child.Node.Position = new(5, 0, 0);
        child.Node.SetParent(parent.Node);
        Assert.True(Vector3.Distance(child.Node.Position, new(5, 0, 0)) < 1e-5f);
        Assert.True(Vector3.Distance(child.Node.WorldScale, Vector3.One) < 1e-5f);
        child.Node.SetParent(null);
        child.Node.SetParent(parent.Node, keepWorld: false);
        Assert.True(Vector3.Distance(child.Node.LocalPosition, new(5, 0, 0)) < 1e-5f);
    }

    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(10, 200, 30)]
    [InlineData(80, 10, 350)]
    public void Euler_angles_survive_the_quaternion(float x, float y, float z)
    {
        Vector3 back = Quaternion.Euler(x, y, z).EulerAngles;
        Assert.True(Vector3.Distance(back, new(x, y, z)) < 0.01f, back.ToString());
    }
}
