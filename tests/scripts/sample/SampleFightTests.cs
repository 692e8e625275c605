/*
 * Tests the sample's fights by playing a real client against a local server. The constructor
 * enters the town and defines the Lua globals Fight and Go, on which the tests build: Run changes
 * the fight's state, Holds asks about it, and Within lets frames pass until something has come
 * about or the time is up. Some tests use recorded input, others place fighters directly to reach
 * a situation quickly. For play with others, Join logs in a second player over a bare connection,
 * whose messages the test writes itself.
 */
using System.Net;
using System.Net.Sockets;
using AppFrame;
using SampleServer;
using Stage;
using VQ.Manager;

namespace Scripts.Tests;

/// <summary>Fighting in the sample, without a window.</summary>
public sealed class SampleFightTests : SampleTest
{
    /// <summary>
    /// Scene objects are named by kind and number, while the Lua table of fighters holds the same
    /// monsters under the negative number: "Goblin 101" is all[-101]. Players have positive keys,
    /// so "Person 7" is all[7].
    /// </summary>
    private static readonly string[] MeadowGoblins = ["Goblin 101", "Goblin 102", "Goblin 103"];

    public SampleFightTests()
    {
        // The town comes first, because the Lua state and the modules required below belong to the
        // running client.
        EnterTown();
        ApplicationFrame.Scripts!.lua!.DoString(
            """
            Fight = require "Fight/Fight"
            function Go(x, z) Fight.player:Place(require("World/Ground").At(x, z), 0) end
            """
        );
    }

    /// <summary>
    /// Globals set by one call remain for the next ones, which the tests use to keep fighters and
    /// helper functions.
    /// </summary>
    private static void Run(string code) => ApplicationFrame.Scripts!.lua!.DoString(code);

    /// <summary>
    /// The double negation turns any Lua value into a boolean, so a condition may end in a table or
    /// nil, such as a fighter's foe. The parentheses make it cover a whole "a and b".
    /// </summary>
    private static bool Holds(string condition) =>
        ApplicationFrame.Scripts!.lua!.DoString<bool>($"return not not ({condition})");

    /// <summary>The client reconnects after a silent real minute, and the hero would be a new one.</summary>
    private void KeepLineAlive() => Site.Game.Town.Live();

    /// <summary>
    /// The limit counts unscaled game time, so a hit-stop does not stretch it. The condition is
    /// tested before the first frame, so one that already holds costs no time.
    /// </summary>
    private void Within(float seconds, Func<bool> condition, string what)
    {
        KeepLineAlive();
        float end = Time.Unscaled + seconds;
        while (!condition())
        {
            Assert.True(Time.Unscaled < end, $"{what} did not come about");
            Frames(1);
        }
    }

    [Fact]
    public void Recorded_input_wins_a_fight_in_the_meadow_and_the_goblins_come_back_once_the_hero_has_left()
    {
        // The two sideways drags are equal and opposite, so the hero swerves on his way and then
        // continues north on his old line.
        Do("drag 4000,0 0.6 SafeArea/Stick", "drag 0,4000 2.6 SafeArea/Stick", "drag -4000,0 0.6 SafeArea/Stick");
        Do("drag 0,4000 8.2 SafeArea/Stick");
        Within(5, () => Holds("Fight.player.health < 100"), "a goblin's blow");
        Assert.All(MeadowGoblins, name => Assert.True(IsThere(name), name));

        // A drag by 0,0 moves nothing and serves as a pause of 0.6 seconds between the two spells.
        Do("key L", "drag 0,0 0.6 SafeArea/Stick", "click SafeArea/Firebolts", "drag 0,0 0.6 SafeArea/Stick");
        // Lightning was used one pause earlier than the firebolts. The labels are matched against
        // ranges, as the input itself takes some frames too.
        Assert.Matches(@"^[5-7]\|L$", TextOf("SafeArea/Lightning"));
        Assert.Matches(@"^[34]\|K$", TextOf("SafeArea/Firebolts"));
        Do("key J");
        Assert.InRange(Recording.Of(Host, 25).Peak, 0.2f, 0.99f);
        // Keeps the finger on the button for seven seconds without moving it.
        Do("drag 0,0 7 SafeArea/Slash1");
        Within(4, () => !MeadowGoblins.Any(IsThere), "the goblins' end");
        Assert.True(Holds("Fight.player:IsAlive()"));
        // The three goblins complete their errand, so the next one, about a boar, is on display.
        Assert.Contains("boar", TextOf("SafeArea/Errand"));
        Within(1, () => Time.Scale == 1f, "the end of the hit-stop");

        // Frames does not refresh the connection as Within does, so it is done by hand before
        // these 675 frames.
        KeepLineAlive();
        Frames(27 * 25);
        Assert.False(IsThere(MeadowGoblins[0]));
        // Waiting alone must not bring the goblins back while the hero is near. He leaves, two
        // frames let the client notice, and only on his return are they there.
        Run("Go(0, 5)");
        Frames(2);
        Run("Go(0, 30)");
        Frames(2);
        Assert.True(IsThere(MeadowGoblins[0]));
    }

    [Fact]
    public void The_camera_turns_until_no_foe_hides_the_hero_and_back_after_the_fight()
    {
        Run("Go(0, 49)"); // north of the goblins, which come from where the camera is
        Within(8, () => Holds("Fight.player.health < 85"), "the second blow");
        Vector3 view = Camera.Main!.Node.Forward;
        // The view is a unit vector, so the product is a distance along it: a goblin may stand at
        // most 0.7 units from the hero towards the camera. One standing 2 units on that side gives
        // -2 and fails.
        Assert.All(MeadowGoblins, name => Assert.True(Vector3.Dot(view, PlaceOf(name) - PlaceOf(Hero)) > -0.7f, name));
        // Below 0.5 the view has turned more than 60 degrees away from north; above 0.9, as
        // awaited below, it is back within about 26 degrees.
        Assert.True(view.Z < 0.5f);

        Run("Go(0, 5)"); // where the goblins do not follow
        Within(8, () => Camera.Main!.Node.Forward.Z > 0.9f, "the view to the north");
    }

    [Fact]
    public void The_camera_shows_the_boss_although_goblins_attack_from_behind()
    {
        Run("Go(0, 81)");
        Frames(2);
        Run("Fight.WakeBoss()");
        // The boss must have finished its waking move before the goblins are placed, so that both
        // threaten the hero at once.
        Within(5, () => Holds("not Fight.boss.isAsleep and not Fight.boss.move"), "the boss's waking");
        // Three consecutive ids modulo 3, less 1, give -1, 0 and 1, so the goblins stand side by
        // side, two units south of where the hero was put.
        Run(
            """
            for _, one in pairs(require("Fight/Fighter").all) do
                if one.name == "Goblin" then one:Place(require("World/Ground").At(one.id % 3 - 1, 79)) one.foe = Fight.player end
            end
            """
        );
        Within(8, () => Holds("Fight.player.health < 85"), "the goblins' blows");
        // A positive product means that the boss lies ahead of the hero as the camera looks, even
        // with the goblins at his back.
        Assert.True(Vector3.Dot(Camera.Main!.Node.Forward, PlaceOf("Warden 111") - PlaceOf(Hero)) > 0f);
    }

    [Fact]
    public void Weapon_and_armour_count_in_a_fight_and_a_potion_heals()
    {
        // Equip shows a made-up item in the bag and uses it through the bag's own Hold. Strike
        // runs a single blow of 10 damage, due at time 0 and with a radius of 99 so that distance
        // does not matter, and returns the health lost. With random fixed at 0.5 the results are
        // exact.
        Run(
            """
            math.random = function() return 0.5 end -- neither luck nor critical blows
            local Fighters, Bag = require "Data/Fighters", require "UI/Bag"
            function Equip(group, kind, heals)
                Bag:Open()
                local rarity = require("Data/Items").All[1].rarity
                Bag:Describe { group = group, kind = kind, heals = heals, value = 100, number = 1, amount = 2, origin = "Fox", rarity = rarity }
                Bag:Hold()
                Bag:Close()
            end
            function Strike(one, other)
                local before, blow = other.health, { at = 0, radius = 99, damage = 10, push = 0, sound = "Cut" }
                one.move, one.blows = { blow }, {}
                require("Fight/Blows").Run(one, 0)
                one.move = nil
                return before - other.health
            end
            Go(0, 30)
            """
        );
        Frames(2);
        Run("Goblin = require('Fight/Fighter').all[-101]");
        // This is the baseline without equipment. The axe then raises the hero's blow from 10 to
        // 15, and the ring lowers the goblin's from 10 to 7.
        Assert.True(Holds("Strike(Fight.player, Goblin) == 10 and Strike(Goblin, Fight.player) == 10"));
        Run("Equip('Weapons', 'axe') Equip('Armour', 'ring')");
        Assert.True(Holds("Strike(Fight.player, Goblin) == 15 and Strike(Goblin, Fight.player) == 7"));
        Run("Fight.player.health = 30 Equip('Supplies', 'potion', true)");
        Assert.True(Holds("Fight.player.health == 100"));
    }

    [Fact]
    public void Who_is_hurt_while_the_bag_is_open_can_drink_and_links_still_name_the_right_item()
    {
        // With an amount of 1 the potion is used up by one drink. The link's text is stored
        // beforehand, to be compared after the list has changed.
        Run(
            """
            Items = require "Data/Items"
            Potion = Items.Find(5)
            Potion.amount = 1
            Name = require("UI/Markup").ForBubble "[#10]"
            require("UI/Bag"):Present(Potion)
            """
        );
        Frames(1);
        // An unhurt hero cannot drink. The bag stays open while his health drops to 60, so the
        // button has to become usable without the item being presented again.
        Assert.False(SceneObject.Find("Details/Hold")!.GetComponent<VQ.UI.VQ_UIButton>()!.Interactable);
        Run("Fight.player:Guard() Fight.player.health = 60");
        Do("click Details/Hold");
        Assert.True(Holds("Potion.amount == 0 and Fight.player.health == 100"));
        // The empty potion has left the fifth place, yet link 10 gives the same text, so links
        // must not depend on places in the list.
        Assert.True(Holds("Items.All[5] ~= Potion and require('UI/Markup').ForBubble '[#10]' == Name"));
    }

    [Fact]
    public void A_monster_finds_its_way_home_past_a_post()
    {
        // The hero goes near enough for the boar to exist before it is moved.
        Run("Go(8, 22)");
        Frames(2);
        Run("require('Fight/Fighter').all[-104]:Place(require('World/Ground').At(7.68, 47.23))"); // at a corner of the signpost's foot
        // The boar starts more than 10 units from this point, so coming within 5 proves that it
        // got past the post.
        Within(8, () => Vector3.Distance(PlaceOf("Boar 104"), new(18, 1, 47)) < 5f, "the boar's return");
    }

    [Fact]
    public void Foes_beaten_before_their_errand_count_for_it()
    {
        const string Beat = "require('Logic/Errands').Beat";
        // Only the goblin shows in the count of the current errand. The Warden is remembered:
        // after two more goblins and a boar no errand is left, although he was beaten first.
        Run($"{Beat} 'Warden' {Beat} 'Goblin'");
        Frames(2);
        Assert.Contains("1 / 3", TextOf("SafeArea/Errand"));
        Run($"{Beat} 'Goblin' {Beat} 'Goblin' {Beat} 'Boar'");
        Frames(2);
        Assert.False(IsThere("SafeArea/Errand"));
    }

    [Theory]
    [InlineData(20, 0)] // to the left of the hero's way north, and behind
    [InlineData(-20, 1)]
    public void An_errand_out_of_sight_is_marked_at_the_side_to_which_one_has_to_turn(float x, float side)
    {
        Run($"Go({x}, 75)");
        Frames(50);
        RectNode mark = (RectNode)SceneObject.Find("HudView/Way")!.Node;
        float width = ((RectNode)mark.Parent!).Rect.Width;
        // The position is taken as a share of the parent's width, 0 being the left edge and 1 the
        // right, with a tolerance of a tenth.
        Assert.Equal(side, mark.AnchoredPosition.X / width, 0.1f);
        Assert.True(
            mark.Position.Y > SceneObject.Find("SafeArea/Lightning")!.Node.Position.Y,
            "the button covers the mark"
        );
    }

    [Fact]
    public void Early_presses_wait_and_make_the_combo_but_a_dash_goes_at_once()
    {
        // From the second round on, the key is pressed while the previous slash may still be
        // running. The press has to be kept and lead to the next slash within 0.4 seconds.
        foreach (string move in new[] { "Slash1", "Slash2", "Slash3" })
        {
            Do("key J");
            Within(0.4f, () => Holds($"Fight.player.move == require('Data/Moves').{move}"), move);
        }
        Vector3 start = PlaceOf(Hero);
        Do("key Space");
        // Checked straight after the key, without Within, because a dash must break off the third
        // slash instead of waiting for its end.
        Assert.True(Holds("Fight.player.move == require('Data/Moves').Dash"));
        Frames(8);
        Assert.InRange(Vector3.Distance(start, PlaceOf(Hero)), 4.5f, 5.5f);
    }

    [Fact]
    public void The_boss_sleeps_until_it_is_woken_and_a_beaten_hero_wakes_in_town()
    {
        // The replaced callback only records that the hero came near, so the boss stays asleep.
        // The spell that follows must neither wake nor hurt it.
        Run("Fight.OnBossApproached = function() approached = true end; Go(0, 90)");
        Frames(10);
        Do("key L");
        Frames(25);
        Assert.True(Holds("approached and Fight.boss.isAsleep and Fight.boss.health == Fight.boss.kind.health"));

        // Low health shortens the way to the defeat.
        Run("Fight.WakeBoss(); Fight.player.health = 30");
        Within(1, () => IsThere("Boss/BossName"), "the boss's bar");
        Within(20, () => Holds("not Fight.player:IsAlive()"), "the defeat");
        Within(8, () => Holds("Fight.player.health == 100 and not Fight.player.body.isHeld"), "the waking");
        // The town lies around the origin, so a short distance from it shows where the hero woke.
        Assert.InRange(PlaceOf(Hero).Length, 0f, 10f);
        Assert.False(IsThere("Boss/BossName"));
    }

    /// <summary>Logs in a second player, whose hero is "Person 7".</summary>
    private Connection Join(Spot? at = null)
    {
        // No client stands behind this connection, so the second hero does only what the test
        // sends. The caller disposes of it.
        Socket socket = new(SocketType.Stream, ProtocolType.Tcp);
        socket.Connect(IPAddress.Loopback, Site.Game.Port);
        Connection other = new(socket);
        other.Send(Message.Login, new Login("Bo", "token", at));
        StepUntil(() => IsThere("Person 7"), "the other player");
        return other;
    }

    [Fact]
    public void Who_falls_finds_the_fight_as_the_others_left_it_and_shares_their_victory()
    {
        Run("Go(0, 86)");
        using Connection other = Join(new(0, 84));
        Frames(2);
        // The other player's blow at -111, the boss, wakes it and makes that player its foe.
        other.Send(Message.Act, new Deed("Slash1", new(0, 84), 0, -111));
        StepUntil(() => Holds("Fight.boss.foe == require('Fight/Fighter').all[7]"), "the boss's waking");
        // The boss loses 500 and the hero falls. The other player remains, so the fight must go on
        // without the hero.
        Run(
            """
            Boss = Fight.boss
            Boss:onHurt(500, { push = 0 }, Vector3.Forward, Fight.player)
            Fight.player:onHurt(999, { push = 0 }, Vector3.Forward)
            """
        );
        Within(8, () => Holds("Fight.player.health == 100"), "the waking in town");
        Frames(100);
        Run("Go(0, 70)");
        Frames(2);
        // The same Lua object, awake and still without the lost health, shows that the hero's
        // return did not start the fight afresh.
        Assert.True(Holds("Fight.boss == Boss and not Boss.isAsleep and Boss.health <= 400"));

        // Even deadly damage from the other player's hero does not end the boss here; only that
        // player's own report does. The victory then counts for this hero's errand as well.
        Run("Boss:onHurt(999, { push = 0 }, Vector3.Forward, require('Fight/Fighter').all[7])");
        Assert.True(Holds("Boss:IsAlive()")); // until that player's own client has beaten it
        other.Send(Message.Beat, new Victory(-111));
        StepUntil(() => Holds("not Boss:IsAlive()"), "the victory");
        Assert.True(Holds("require('Logic/Errands').Done { foe = 'Warden' } == 1"));
    }

    [Fact]
    public void Life_bars_show_only_in_a_fight_nearby()
    {
        using Connection other = Join(new(0, 42));
        // The other hero stands at z 42, so this one watches from 12 units away. At z -8 it is 50
        // units, where the goblin still has its foe but the bar must be gone.
        Run("Go(0, 30)");
        Within(3, () => IsThere("LifeBar"), "the goblins' attack on the other player");
        Run("Go(0, -8)");
        Frames(2);
        Assert.True(Holds("require('Fight/Fighter').all[-101].foe"));
        Assert.False(IsThere("LifeBar"));
    }

    [Fact]
    public void Moves_pass_through_the_server_in_both_directions()
    {
        using Connection other = Join();
        // The first two deeds must have no effect on the hero. They go down the same connection
        // before the firebolts, so the server has received them by the time the spell appears.
        other.Send(Message.Act, new Deed("WardenQuake", new(3, -8), 0, 6));
        other.Send(Message.Act, new Deed("No such move", new(3, -8), 0, -1));
        other.Send(Message.Act, new Deed("Firebolts", new(3, -8), 90, 6, Id: 6));
        StepUntil(() => IsThere("Firebolt"), "the other player's spell");
        // The deed carried Id 6, this client's own hero, yet it is Person 7 who turns to 90
        // degrees, and the hero makes no move.
        Assert.Equal(90f, SceneObject.Find("Person 7")!.Node.EulerAngles.Y, 1f);
        Assert.True(Holds("not Fight.player.move"));

        Do("key Space");
        // The reply is awaited by stepping frames and not by blocking, because the client sends
        // its report only while it runs.
        Task<Deed> heard = NextDeed(other);
        StepUntil(() => heard.IsCompleted, "the dash's report");
        Assert.True(heard is { IsCompletedSuccessfully: true, Result: { Move: "Dash", Id: 6 } });

        Run("Go(0, 30)");
        Frames(2);
        // The hero hits only the first goblin. The other player reports both as beaten, and just
        // the one they fought together counts for the errand.
        Run(
            """
            local all = require("Fight/Fighter").all
            all[-101]:onHurt(1, { push = 0 }, Vector3.Forward, Fight.player)
            """
        );
        other.Send(Message.Beat, new Victory(-101));
        other.Send(Message.Beat, new Victory(-102));
        StepUntil(() => Holds("not require('Fight/Fighter').all[-102]:IsAlive()"), "the victories");
        Assert.True(Holds("require('Logic/Errands').Done { foe = 'Goblin' } == 1")); // a fight together counts for both
    }

    /// <summary>
    /// Skips other messages until a deed arrives. It has no limit of its own; the caller's
    /// StepUntil supplies one.
    /// </summary>
    private static async Task<Deed> NextDeed(Connection line)
    {
        while (true)
            if (await line.Receive(CancellationToken.None).ConfigureAwait(false) is (Message.Acted, var payload))
                return Connection.Read<Deed>(payload);
    }

    /// <summary>An effect that the client does not find is left out without an error.</summary>
    [Fact]
    public void Every_effect_is_found_by_its_name() =>
        Assert.All(
            Directory.GetFiles(Repository.File("sample/fight/effects")),
            file => Assert.True(VQ_ResourceManager.LoadAsset<SceneObject>(Path.GetFileName(file).Split('.')[0]) != null)
        );
}
