using Stage;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// A character of two nodes, "Top" and "Legs", and clips in archives. The states hold both nodes at x = 0 and each
/// loose clip at its own x, so a position tells the weights. Clips last a second, in which y goes from 0 to 1. Fades
/// take 0.1 s, which is five frames.
/// </summary>
public abstract class PlayableTest()
    : ArchiveTest(
        ("pack.json", """{ "archives": {} }"""),
        Clip("Still", 0, "Loop"),
        Clip("Ten", 10),
        Clip("Twenty", 20),
        Clip("Forty", 40),
        Clip("Eighty", 80, "Loop"),
        Controller("Moves", """, { "Name": "Second", "Weight": 0, "States": [{ "Name": "None" }] }"""),
        Controller("OneLayer", ""),
        (
            "High.asset.json",
            """{ "class": "AnimatorController", "Layers": [{ "States": [{ "Name": "Idle", "Clip": "Eighty" }] }] }"""
        ),
        (
            "High.template.json",
            """
            { "Animator": {}, "PlayableAnimator": { "runtimeAnimatorController": "High" },
              "children": [{ "name": "Top" }, { "name": "Legs" }] }
            """
        ),
        (
            "PlainHigh.template.json",
            """{ "Animator": { "Controller": "High" }, "children": [{ "name": "Top" }, { "name": "Legs" }] }"""
        ),
        ("Upper.asset.json", """{ "class": "BodyMask", "With": ["Top"] }"""),
        ("Lower.asset.json", """{ "class": "BodyMask", "With": ["Legs"] }"""),
        Character("PlayableAnimator", """ "clipArraySize": 3 """),
        Character(
            "PlayableLayerAnimator",
            """
            "uplayer": { "m_avatarMask": "Upper" }, "downlayer": { "m_avatarMask": "Lower" }, "fulllayer": { "clipSize": 2 },
            "bodyHook": "#Top", "rootHook": "#"
            """
        )
    )
{
    protected Animator Animator { get; private set; } = null!;
    protected SceneNode Top => Animator.Node.GetChild(0);
    protected SceneNode Legs => Animator.Node.GetChild(1);

    /// <summary>The loose clips that are loaded, each with its number of references.</summary>
    protected string Loaded =>
        string.Join(
            ' ',
            Counts()
                .Assets.Where(asset => asset.Key is "ten" or "twenty" or "forty" or "eighty")
                .Select(asset => asset.Key + asset.Value)
                .Order()
        );

    protected T New<T>(Action<T>? change = null)
        where T : PlayableGraphBehaviour
    {
        T actor = StageObject
            .Instantiate(VQ_ResourceManager.LoadAsset<SceneObject>(typeof(T).Name)!)
            .GetComponent<T>()!;
        Animator = actor.GetComponent<Animator>()!;
        change?.Invoke(actor);
        Frames(1);
        return actor;
    }

    /// <summary>Runs frames and returns where the top was in each, as whole numbers.</summary>
    protected string Trace(int frames, SceneNode? node = null) =>
        string.Join(
            ' ',
            Enumerable
                .Range(0, frames)
                .Select(_ =>
                {
                    Frames(1);
                    return MathF.Round((node != null ? node : Top).LocalPosition.X);
                })
        );

    /// <summary>
    /// Runs frames until the state machine has taken over, and returns their number; -1 after three seconds.
    /// </summary>
    protected int FramesUntilExit(IPlayableLayerGetter actor)
    {
        for (int frame = 1; frame <= 150; frame++)
        {
            Frames(1);
            if (actor.layerIndex == EActiveLayerIndex.Base)
                return frame;
        }
        return -1;
    }

    private static (string, string) Clip(string name, int x, string wrap = "Once") =>
        (
            name + ".asset.json",
            $$"""
            { "class": "AnimationClip", "Length": 1, "Wrap": "{{wrap}}", "Ease": "Linear", "Poses": [
              { "Move": { "Top": [{{x}}, 0, 0], "Legs": [{{x}}, 0, 0] } },
              { "Time": 1, "Move": { "Top": [{{x}}, 1, 0], "Legs": [{{x}}, 1, 0] } }] }
            """
        );

    private static (string, string) Controller(string name, string moreLayers) =>
        (
            name + ".asset.json",
            $$"""
            { "class": "AnimatorController", "Parameters": { "RunSpeed": 0.0, "BodyRotate": 0.0 }, "Layers": [{ "States": [
              { "Name": "Idle", "Clip": "Still" }, { "Name": "Run", "Clip": "Still" }, { "Name": "HitHard", "Clip": "Still" }] }
              {{moreLayers}}] }
            """
        );

    private static (string, string) Character(string component, string fields) =>
        (
            component + ".template.json",
            $$"""
            { "name": "Hero", "Animator": { "Controller": "OneLayer", "Culling": "CullUpdateTransforms" },
              "children": [{ "name": "Top" }, { "name": "Legs" }],
              "{{component}}": { {{fields}}, "runtimeAnimatorController": "Moves", "clipDatas": [
                { "shortName": "10", "fullName": "Ten" }, { "shortName": "20", "fullName": "Twenty" },
                { "shortName": "40", "fullName": "Forty" }, { "shortName": "80", "fullName": "Eighty" },
                { "shortName": "Lost", "fullName": "Nothing" }] } }
            """
        );
}
