using Stage.Content;

namespace Stage.Tests;

/// <summary>
/// A puppet with the nodes "Leg" and "Chest/Arm", and clips that move both along x, so that a blend can be read as one
/// number. A frame takes a tenth of a second.
/// </summary>
public abstract class AnimationTest : HostTest
{
    private static readonly (string, string)[] Shared =
    [
        (
            "Puppet.template.json",
            """{ "EventLog": {}, "children": [{ "name": "Leg" }, { "name": "Chest", "children": [{ "name": "Arm" }] }] }"""
        ),
        ("Upper.asset.json", """{ "class": "BodyMask", "With": ["Chest"] }"""),
        Still("Ten", 10),
        Still("Twenty", 20),
        Still("Hundred", 100),
        Ramp("Once", "Once"),
        Ramp("Loop", "Loop"),
        Ramp("PingPong", "PingPong"),
    ];

    protected AnimationTest(params (string Path, string Text)[] files)
        : base(Pack(files), step: 0.1f) => Puppet = StageObject.Instantiate(Load<SceneObject>("Puppet"));

    protected SceneObject Puppet { get; }
    protected float Leg => Puppet.Node.Find("Leg")!.LocalPosition.X;
    protected float Arm => Puppet.Node.Find("Chest/Arm")!.LocalPosition.X;
    protected string Events => string.Join(" ", Puppet.GetComponent<EventLog>()!.Marks);

    protected static T Load<T>(string path)
        where T : StageObject => PackagedResources.Load<T>(path)!;

    protected static void Near(float expected, float actual) => Assert.Equal(expected, actual, 0.002f);

    protected Animator AddAnimator(string? controller = null)
    {
        Animator animator = Puppet.AddComponent<Animator>();
        animator.Controller = controller is null ? null : Load<AnimatorController>(controller);
        return animator;
    }

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(Path.GetDirectoryName(Host.Options.Content)!, true);
        Assert.Empty(Log);
    }

    private static (string, string) Still(string name, int x) =>
        (
            name + ".asset.json",
            $$"""{ "class": "AnimationClip", "Length": 1, "Poses": [{ "Move": { "Leg": [{{x}}], "Arm": [{{x}}] } }] }"""
        );

    /// <summary>The position is the time within the clip. The root moves 2 along z.</summary>
    private static (string, string) Ramp(string name, string wrap) =>
        (
            name + ".asset.json",
            $$"""
            { "class": "AnimationClip", "Wrap": "{{wrap}}", "Ease": "Linear",
              "Poses": [{ "Move": { "Leg": [0], "Arm": [0] } },
                { "Time": 1, "Move": { "Leg": [1], "Arm": [1] }, "RootMove": [0, 0, 2] }],
              "Events": [[0, "Mark", "start"], [0.25, "Mark", "quarter"], [1, "Mark", "end"]] }
            """
        );

    private static string Pack((string, string)[] files)
    {
        string root = Directory.CreateTempSubdirectory("stage-animation-").FullName;
        Assert.Empty(ContentTests.PackInto(root, [.. Shared, .. files]));
        return Path.Combine(root, "out");
    }
}

internal sealed class EventLog : Component
{
    public readonly List<string> Marks = [];
    public Action? OnMark { get; set; }

    public void Mark(string text)
    {
        Marks.Add(text);
        OnMark?.Invoke();
    }
}
