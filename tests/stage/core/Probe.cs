namespace Stage.Tests;

/// <summary>Records each hook as "object hook", and then runs the action that the test registered for it.</summary>
internal sealed partial class Probe : ScriptComponent
{
    [PerHost]
    public static readonly List<string> Heard = [];

    private readonly Dictionary<string, Action> actions = [];

    /// <summary>
    /// Creates an inactive object with a probe, so that the test can register actions before the first hook.
    /// </summary>
    public static Probe Asleep(string name, Component? parent = null)
    {
        SceneObject o = new(name);
        o.SetActive(false);
        if (parent != null)
            o.Node.SetParent(parent.Node);
        return o.AddComponent<Probe>();
    }

    public static Probe Awake(string name, Component? parent = null)
    {
        Probe probe = Asleep(name, parent);
        probe.Owner.SetActive(true);
        return probe;
    }

    /// <summary>Returns the recorded hook calls and clears them.</summary>
    public static string Take()
    {
        string all = string.Join(", ", Heard);
        Heard.Clear();
        return all;
    }

    public Probe On(string hook, Action action)
    {
        actions[hook] = action;
        return this;
    }

    protected override void WhenCreated() => Record("created");

    protected override void WhenEnabled() => Record("enabled");

    protected override void WhenStarted() => Record("started");

    protected override void EachFixedStep() => Record("fixed");

    protected override void EachFrame() => Record("frame");

    protected override void EachLateFrame() => Record("late");

    protected override void WhenQuitting() => Record("quitting");

    protected override void WhenDisabled() => Record("disabled");

    protected override void WhenDestroyed() => Record("destroyed");

    private void Record(string hook)
    {
        Heard.Add($"{Name} {hook}");
        actions.GetValueOrDefault(hook)?.Invoke();
    }
}
