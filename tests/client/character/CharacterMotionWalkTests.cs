using LuaRuntime;
using Ribbon;
using Stage;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// Starts and interrupts at random all that moves a character, and destroys characters at any moment.
/// </summary>
public sealed class CharacterMotionWalkTests()
    : ArchiveTest([("pack.json", """{ "archives": {} }"""), .. Actors.Sources])
{
    private static readonly string[] Names = ["Skill01", "Cheer", "Stroll", "Idle", "Run", "Sit", "Sleep", "Unknown"];
    private static readonly float[] Numbers = [0, 0.05f, 0.3f, 1, 1, 2, -1, 1e30f, float.NaN, float.PositiveInfinity];

    private readonly List<SceneObject> actors = [];
    private Random random = null!;

    private string Name => Names[random.Next(Names.Length)];
    private float Number => Numbers[random.Next(Numbers.Length)];
    private bool Coin => random.Next(2) == 0;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Nothing_fails_and_nothing_is_left_over(int seed)
    {
        random = new(seed);
        using LuaState lua = new();
        lua.DoString(
            """
            calls = 0
            function Listener()
                local self = {}
                function self:OnAnimatorStateChange(old, new)
                    assert(old ~= new and old == (self.last or old), 'a change was reported twice')
                    self.last, calls = new, calls + 1
                end
                return self
            end
            """
        );
        LuaFunction listener = (LuaFunction)lua["Listener"]!;
        Actors.AddFloor();
        SceneObject[] templates = [.. ((string[])["Plain", "Layered", "ArmorPart"]).Select(Actors.Load)];
        VQ_ResourceManager.GetInstance();
        Frames(1);
        Log.Clear();
        var (newest, assets, held) = (
            new SceneObject("Mark").Node.InstanceId,
            Counts().Assets.Keys.Order().ToArray(),
            lua.ReferenceCount
        );

        for (int frame = 0; frame < 1500; frame++)
        {
            actors.RemoveAll(actor => actor == null);
            if (actors.Count < 4)
                actors.Add(StageObject.Instantiate(templates[random.Next(2)]));
            for (int change = random.Next(4); change > 0; change--)
                if (actors[random.Next(actors.Count)] is var actor && actor != null)
                    Change(actor, listener);
            Frames(1);
            foreach (SceneNode bone in StageObject.FindAll<SceneNode>(true))
                Assert.True(float.IsFinite(bone.LocalPosition.SqrLength + bone.LocalRotation.SqrLength), bone.Name);
        }
        actors.ForEach(StageObject.DestroyNow);
        Frames(2);

        Assert.Empty(Actors.Complaints(Log));
        Assert.Equal(assets, Counts().Assets.Keys.Order());
        Assert.DoesNotContain(ObjectTable.OfType<Component>(), left => left.InstanceId > newest);
        Assert.DoesNotContain(ObjectTable.OfType<AnimatorOverrideController>(), left => left.InstanceId > newest);
        lua.ReleaseQueued();
        Assert.Equal(held, lua.ReferenceCount);
        lua.DoString("assert(calls > 0)");
        GC.KeepAlive(listener);
    }

    private void Change(SceneObject actor, LuaFunction listener)
    {
        Action[] changes =
        [
            () => Animate(actor),
            () => Animate(actor),
            () => Animate(actor),
            () => actor.GetComponent<PlayableGraphBehaviour>()!.SetFloat("RunSpeed", Number),
            () => actor.GetComponent<CustomRagdoll>()!.AddForce(new(Number, 0.2f, 1), 500 * Number),
            () => actor.GetComponent<CustomRagdoll>()!.Enabled = Coin,
            () => actor.GetComponent<CustomRagdoll>()!.ResetRogdoll(),
            () => actor.GetComponent<SpringManagerExtend>()!.Enabled = Coin,
            () =>
                actor.Node.SetPositionAndRotation(new(random.Next(9), 0, 0), Quaternion.Euler(0, random.Next(360), 0)),
            () => actor.Node.LocalScale = Vector3.One * random.Next(3),
            () => actor.SetActive(random.Next(4) > 0),
            () => StageObject.Destroy(actor.Node.WearArmor().Owner, random.NextSingle()),
            () => actor.GetOrAddComponent<AnimatorOverrideManager>(),
            () => Listen(actor, listener),
            () => End(actor),
        ];
        changes[random.Next(changes.Length)]();
    }

    private void Animate(SceneObject actor)
    {
        actor.GetComponent<PlayableGraphBehaviour>()!.Init();
        PlayableAnimator plain = actor.GetComponent<PlayableAnimator>()!;
        PlayableLayerAnimator layered = actor.GetComponent<PlayableLayerAnimator>()!;
        Action[] calls =
            plain != null
                ?
                [
                    () => plain.Play(Name),
                    () => plain.PlayByTime(Name, Number),
                    () => plain.PlayByTimeAuto(Name, Number),
                    () => plain.SetSpeed(Number),
                    Coin ? plain.Pause : plain.Restart,
                    plain.StopClip,
                ]
                :
                [
                    () => layered.Play(Name, random.Next(4)),
                    () => layered.PlayByTime(Name, random.Next(3), Number),
                    () => layered.PlayByTimeAuto(Name, random.Next(3), Number),
                    () => layered.SetSpeed(Number),
                    () => layered.SetTimeByRange(Number),
                    Coin ? layered.Pause : layered.Restart,
                    layered.StopClip,
                ];
        calls[random.Next(calls.Length)]();
    }

    private static void Listen(SceneObject actor, LuaFunction listener)
    {
        if (actor.ActiveSelf)
            actor.GetOrAddComponent<AnimatorStateListener>().Attach(listener.Invoke<LuaTable>());
    }

    private void End(SceneObject actor)
    {
        if (random.Next(8) == 0)
            actor.GetComponent<PlayableGraphBehaviour>()!.Dispose();
        else if (random.Next(4) == 0)
            StageObject.DestroyNow(actor);
        else if (random.Next(4) == 0)
            StageObject.Destroy(actor);
    }
}
