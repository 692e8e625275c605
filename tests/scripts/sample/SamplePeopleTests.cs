using AppFrame;
using SampleServer;
using Stage;
using VQ.AB;

namespace Scripts.Tests;

/// <summary>The sample's people and monsters: how they move, and how a hero is dressed.</summary>
public sealed class SamplePeopleTests : SampleTest
{
    private static SkinnedRenderer PartOf(string person, string part) =>
        SceneObject.Find($"{person}/{part}")!.GetComponent<SkinnedRenderer>()!;

    private static SceneNode BoneOf(string person, string bone) =>
        SceneObject.Find(person)!.GetComponentsInChildren<SceneNode>().Single(node => node.Name == bone);

    private static bool HeroIsIn(string state) =>
        SceneObject.Find(Hero)!.GetComponent<PlayableLayerAnimator>()!.GetCurrentAnimatorStateInfo(0).IsName(state);

    [Fact]
    public void The_hero_runs_with_trailing_hair_and_the_townsfolk_look_round()
    {
        EnterTown();
        Frames(25);
        Quaternion hanging = BoneOf(Hero, "Hair1").LocalRotation;
        SceneNode head = BoneOf("Person 5", "Bip01 Head");
        Vector3 toHero = BoneOf(Hero, "Bip01 Head").Position - head.Position;
        Assert.InRange(Vector3.Angle(toHero, SceneObject.Find("Person 5")!.Node.Forward), 25f, 70f);
        Assert.InRange(Vector3.Angle(toHero, head.Forward), 0f, 12f);

        Host.Input.FeedKey(KeyCode.S, true);
        Frames(15);
        Assert.True(HeroIsIn("Run"));
        Assert.InRange(Quaternion.Angle(hanging, BoneOf(Hero, "Hair1").LocalRotation), 10f, 90f);
        Host.Input.FeedKey(KeyCode.S, false);
        Frames(20);
        Assert.True(HeroIsIn("Idle"));
    }

    [Fact]
    public void Nobody_s_name_stands_over_the_hero()
    {
        EnterTown();
        foreach (var (x, z, isShown) in new[] { (2f, 0f, true), (0f, -2f, false), (0f, 1f, false) })
        {
            ApplicationFrame.Scripts!.lua!.DoString(
                $"local World = require 'World/World' World.people[1].at = World.hero.at + Vector3({x}, 0, {z})"
            );
            Frames(1);
            Assert.Equal(isShown, TextOf("HudView/Plates").Contains("Mira"));
        }
    }

    [Fact]
    public void What_the_mirror_and_the_bag_change_comes_back_through_the_server_at_the_next_login()
    {
        EnterTown();
        Assert.False(IsThere("SafeArea/Mirror"));
        Do("click Solid/Mirror");
        StepUntil(() => IsThere("SafeArea/Mirror"), "the mirror's button");
        Host.Input.FeedKey(KeyCode.W, true);
        Do("click SafeArea/Mirror");
        Host.Input.FeedKey(KeyCode.W, false);
        Frames(20);
        Assert.Equal(180f, SceneObject.Find(Hero)!.Node.EulerAngles.Y, 1f); // and does not walk on, into the mirror
        Do("click Tabs/Shape", "drag 200,0 0.2 JawSlider", "click HairRow/Hair2");
        Do("click Tabs/Attire", "click OutfitRow/Outfit2", "click ClothRow/Cloth2", "click Window/Close");
        Do("click SafeArea/Bag", "click Tabs/Weapons", "click Details/Hold", "key Escape");
        AssertDressed(Hero);
        Do("key J");
        Assert.Equal(0, BoneOf(Hero, "H_Hit").ChildCount);
        Assert.True(BoneOf(Hero, "H_WP_OSW").ChildCount > 0);
        StepUntil(() => Site.Game.Town.Players is [{ Attire.Length: > 0 }], "the server's knowing the attire");

        Do("click SafeArea/Settings", "click Window/LogOut", "click Form/Name", "text Bram", "key Return");
        StepUntil(() => IsThere("Person 7"), "the new hero");
        AssertDressed("Person 7");

        static void AssertDressed(string hero)
        {
            Assert.Equal("Tousled", PartOf(hero, "Hair").SharedMesh!.Name);
            Assert.Equal("Knight", PartOf(hero, "Body").SharedMesh!.Name);
            Assert.Contains(BoneOf(hero, "Bip01 Head"), PartOf(hero, "Hair").Bones);
            Assert.Equal("B53A36FF", FashionInterface.Instance.GetFashionHexColor(PartOf(hero, "Body"), 0));
            Assert.InRange(PartOf(hero, "Face").GetBlendShapeWeight(5), 50f, 100f);
            Assert.Equal(1, BoneOf(hero, "H_Hit").ChildCount); // the weapon, on the back

            // The swapped parts flash with the rest.
            ActionProcess.PlayHurtEffect(SceneObject.Find(hero)!.Node);
            Assert.All(
                ["Face", "Hair", "Body"],
                part => Assert.Equal([0f, 0.5f], PartOf(hero, part).Materials.Select(used => used!.GetFloat("_qd")))
            );
        }
    }

    [Theory]
    [InlineData("not even Base64")]
    [InlineData("AAAA")] // not gzip
    [InlineData("H4sIAAAAAAACA/v/Hw0AALxKXQIRAAAA")] // numbers out of range
    public void An_attire_that_makes_no_sense_gives_the_default_look(string attire)
    {
        EnterTown();
        Hero asServerKnowsIt = new(Site.Game.Town.Players[0], null);
        Site.Game.Town.Dress(asServerKnowsIt, attire);
        Site.Game.Town.Say(asServerKnowsIt, "dressed");
        StepUntil(() => TextOf("Chat/Lines").Contains("dressed"), "the line after the attire");
        Assert.Equal("Ponytail", PartOf(Hero, "Hair").SharedMesh!.Name);
    }

    [Fact]
    public void Every_attack_of_every_fighter_plays_and_leads_back_to_idle()
    {
        EnterTown();
        (string Template, string Bone, string[] Moves)[] fighters =
        [
            ("Hero", "Bip01 Spine1", ["Slash1", "Slash2", "Slash3", "Dash", "Throw"]),
            ("Goblin", "Bip01 Spine1", ["Attack", "Hit"]),
            ("Boar", "Head", ["Attack", "Hit"]),
            ("Warden", "Bip01 Spine1", ["Smash", "Sweep", "Roar", "Hit"]),
        ];
        foreach (var (template, bone, moves) in fighters)
        {
            SceneObject fighter = VQ_SceneObject_AB.CreateInstantiateLua(template)!;
            fighter.Name = "Fighter " + template;
            var (animator, node) = (fighter.GetComponent<PlayableLayerAnimator>()!, BoneOf(fighter.Name, bone));
            foreach (string move in moves)
            {
                Frames(2);
                var (before, widest) = (node.Rotation, 0f);
                animator.Play(move, (int)EActiveLayerIndex.Full);
                for (int frame = 0; frame < 75; frame++)
                {
                    Frames(1);
                    widest = MathF.Max(widest, Quaternion.Angle(before, node.Rotation));
                }
                Assert.True(widest > 14f, $"{template} turns only {widest} degrees in {move}");
                Assert.True(animator.GetCurrentAnimatorStateInfo(0).IsName("Idle"));
                Assert.Equal(EActiveLayerIndex.Base, animator.layerIndex);
            }
        }
    }
}
