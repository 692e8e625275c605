/*
 * Stresses the character effects with seeded random calls, so that a failing seed can be run
 * again. Play tops the stage up to four living fighters, lets Act pick calls, steps a frame and
 * has Inspect check value ranges and record assets. A callback may call Act again from inside an
 * effect. The lists calls, callbacks and owned collect evidence throughout, and the theory judges
 * it once Play has destroyed the fighters.
 */
using System.Runtime.CompilerServices;
using Stage;
using VQ.Character;

namespace Client.Tests;

/// <summary>
/// Effects are started, replaced and interrupted at random, also from callbacks, while their characters come and go.
/// </summary>
public sealed class RandomCharacterEffectTests : FighterTest
{
    /// <summary>
    /// Durations at the edges: zero, negative, nearly zero, huge, not a number and infinite.
    /// Seconds draws from them about once in eight calls.
    /// </summary>
    private static readonly float[] OddNumbers = [0, -1, 1e-30f, 1e30f, float.NaN, float.PositiveInfinity];

    private readonly List<CharacterEffectController> fighters = [];
    /// <summary>
    /// One counter for each callback handed out, so a callback that runs twice shows up as a 2.
    /// </summary>
    private readonly List<int> calls = [];
    /// <summary>
    /// Weak references, so that the test does not itself keep alive the callbacks it expects to be
    /// collected.
    /// </summary>
    private readonly List<WeakReference> callbacks = [];

    /// <summary>
    /// What effects made and must destroy. Holding it keeps the garbage collector from hiding a leak.
    /// </summary>
    private readonly HashSet<StageObject> owned = [];
    private System.Random random = new();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Nothing_fails_no_callback_comes_twice_and_nothing_is_left(int seed)
    {
        random = new(seed);
        // Made before any fighter, because its InstanceId later separates older materials from
        // those made during the run. The tag lets Camera.Main find it.
        Camera camera = new SceneObject { Tag = "MainCamera" }.AddComponent<Camera>();
        Play(1500);
        Assert.Empty(Errors);
        Assert.Equal(1, calls.Max());
        // At least 100 callbacks must have run and at least 100 must have been dropped, so that
        // both outcomes are really exercised.
        Assert.InRange(calls.Sum(), 100, calls.Count - 100);
        Assert.All(owned, asset => Assert.True(asset == null, $"{asset} is left."));
        // The singletons that count clones stay.
        Assert.Equal([camera.Node], StageObject.FindAll<SceneNode>().Where(node => !node.Name.StartsWith("S_")));
        Assert.Equal(0, Tweening.Tweens.PlayingCount());

        // The destroyed components are still held here, as a script might hold them.
        GC.Collect();
        Assert.DoesNotContain(callbacks, callback => callback.IsAlive);
        // The fighters must be let go before the second collection, or their fields could still
        // hold material instances.
        fighters.Clear();
        GC.Collect();
        Assert.DoesNotContain(
            ObjectTable.OfType<SceneMaterial>(),
            material => material.Name.EndsWith("(Instance)") && material.InstanceId > camera.InstanceId
        );
    }

    /// <summary>
    /// Not inlined, so that its locals do not live on in the caller's frame and keep fighters or
    /// callbacks from being collected.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private void Play(int frames)
    {
        while (frames-- > 0)
        {
            if (fighters.Count(fighter => fighter != null) < 4)
                fighters.Add(NewFighter(Place()));
            // About one frame in ten runs with time standing still, so effects also meet a zero
            // time step.
            Time.Scale = random.Next(10) == 0 ? 0 : 1;
            for (int i = random.Next(5); i > 0; i--)
                Act();
            Frames(1);
            Inspect();
        }
        Time.Scale = 1;
        foreach (CharacterEffectController fighter in fighters.Where(fighter => fighter != null).ToArray())
            StageObject.Destroy(fighter.Owner);
        Frames(3);
    }

    private void Inspect()
    {
        foreach (MeshFilter ghost in StageObject.FindAll<MeshFilter>())
            owned.UnionWith([ghost.Owner, ghost.SharedMesh!, ghost.GetComponent<MeshRenderer>()!.SharedMaterial!]);
        foreach (CharacterEffectController fighter in fighters.Where(fighter => fighter != null))
        {
            // A rotation has length 1; an odd duration that spoils the head's turning, for
            // instance with NaN, fails here.
            Assert.Equal(1, fighter.m_HeadBone!.LocalRotation.SqrLength, 0.01f);
            foreach (Renderer? renderer in fighter.renderers!.Where(renderer => renderer != null))
            {
                Assert.InRange(renderer!.SharedMaterial!.GetFloat("_DissolveIntensity"), 0, 1);
                Assert.InRange(BlockOf(renderer).GetFloat("_CharactorIntensity"), 0, 2);
            }
        }
    }

    private float Seconds() => random.Next(8) == 0 ? OddNumbers[random.Next(OddNumbers.Length)] : random.NextSingle();

    private Vector3 Place() => new(random.Next(-2, 3), random.Next(3), random.Next(-2, 3));

    private bool Flip() => random.Next(2) == 0;

    private CharacterEffectController? Anyone()
    {
        // Destroyed fighters stay in the list but compare equal to null, so they are filtered out
        // before the draw.
        CharacterEffectController[] living = [.. fighters.Where(fighter => fighter != null)];
        return living.Length == 0 ? null : living[random.Next(living.Length)];
    }

    private Action Callback(CharacterEffectController fighter)
    {
        int index = calls.Count;
        calls.Add(0);
        // Half of the time the callback acts on its own fighter at once, which may replace the
        // effect that is just ending or destroy the fighter.
        Action callback = () =>
        {
            calls[index]++;
            if (Flip())
                Act(fighter);
        };
        callbacks.Add(new(callback));
        return callback;
    }

    private SceneMaterial BeamMaterial()
    {
        SceneMaterial material = NewBeamMaterial();
        // The material is made here but counted as owned, so the test requires the link effects to
        // destroy what they are given.
        owned.Add(material);
        return material;
    }

    private void Act() => Act(Anyone());

    private void Act(CharacterEffectController? who)
    {
        if (who == null)
            return;
        // Not null, since who is itself alive and in the list. It may be the same fighter, which
        // links a character to itself.
        SceneNode other = Anyone()!.m_HeadBone!;
        MotionShadowController shadows = who.GetComponent<MotionShadowController>()!;
        // One entry is run, each with the same chance. Callbacks and materials are made inside the
        // lambdas, so an entry that is not picked adds nothing to calls or owned. The key for
        // StopLinkEffectX is copied to a list first, because stopping a link may change the
        // dictionary. The last entry passes null when the hat is already gone.
        Action[] choices =
        [
            () => who.StartDissolveEffect(Seconds(), Callback(who), Flip()),
            () => who.PauseDissolveEffect(Flip()),
            () => who.SetRimEffect(Color.Red, 3, 2, Seconds(), Seconds(), Seconds(), Callback(who)),
            () => who.SetRimEffect(Color.Red, 3, 2, 0.2f, 0, 0, Callback(who)),
            who.ResetRimEffect,
            who.RefreshRenderers,
            () => who.SetRenderVisiable(Flip()),
            () => who.StartDeathPsEffect("yard/Embers", 5, Seconds(), Callback(who)),
            () => who.StartLinkEffect(who.Node, other, Camera.Main, BeamMaterial(), default, default, Seconds(), 0),
            () => who.StartLinkEffectX(who.Node, other, Camera.Main, BeamMaterial(), default, default, Seconds(), 0),
            who.StopLinkEffect,
            () => who.meshDic.Keys.Take(1).ToList().ForEach(who.StopLinkEffectX),
            () => shadows.StartMotionShadow(Seconds(), Seconds(), Seconds(), 3, default, default, 1, 1, Callback(who)),
            shadows.BreakMotionShadow,
            () => ActionProcess.PlayHurtEffect(who.Node),
            () => who.GetComponent<Effect>()!.Outline(Color.Red, 3, Flip(), Flip(), Seconds()),
            () => who.SetLookAtTarget(other),
            () => who.EnableHeadLookAtPosition(random.Next(4) > 0),
            () => who.m_DirUp = Vector3.One * Seconds(),
            () => who.m_Animator!.Play(Flip() ? "Idle" : "Walk"),
            () => who.Node.Position = Place(),
            () => who.Owner.SetActive(random.Next(4) > 0),
            () =>
                Remove(
                    random.Next(3) == 0 ? who.Owner
                    : who.Node.Find("Hat") is var hat && hat != null ? hat.Owner
                    : null
                ),
        ];
        choices[random.Next(choices.Length)]();
        // Link meshes are recorded right after the action, before a later one can replace them and
        // hide a leak.
        owned.UnionWith(who.meshDic.Values.Append(who.m_TempLinkMesh).OfType<Mesh>());
    }

    private void Remove(SceneObject? target)
    {
        if (Flip())
            StageObject.Destroy(target);
        else
            StageObject.DestroyNow(target);
    }
}
