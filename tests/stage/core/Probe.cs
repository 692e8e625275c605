namespace Stage.Tests;

/// <summary>Writes down each hook as "object hook", and then does what the test gave it for that hook.</summary>
internal sealed partial class Probe : ScriptComponent
{
    [PerHost]
    public static readonly List<string> Heard = [];

    private readonly Dictionary<string, Action> deeds = [];

    /// <summary>
    /// A new object with a probe. Switched off, so that the test can give it deeds before its first hook.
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

    /// <summary>What was heard since the last time.</summary>
    public static string Take()
    {
        string all = string.Join(", ", Heard);
        Heard.Clear();
        return all;
    }

    public Probe On(string hook, Action deed)
    {
        deeds[hook] = deed;
        return this;
    }

    protected override void WhenCreated() => Hear("created");

    protected override void WhenEnabled() => Hear("enabled");

    protected override void WhenStarted() => Hear("started");

    protected override void EachFixedStep() => Hear("fixed");

    protected override void EachFrame() => Hear("frame");

    protected override void EachLateFrame() => Hear("late");

    protected override void WhenQuitting() => Hear("quitting");

    protected override void WhenDisabled() => Hear("disabled");

    protected override void WhenDestroyed() => Hear("destroyed");

    private void Hear(string hook)
    {
        Heard.Add($"{Name} {hook}");
        deeds.GetValueOrDefault(hook)?.Invoke();
    }
}
