/*
 * Plays the story scenes by touch, keys and Lua calls, and checks what is on screen after counted
 * frames. Watch lets the frames pass and keeps a picture at the end of each stretch, while Ask
 * reaches into the running scripts for state that no screen shows. A frame is 0.04 s of game time,
 * so the frame counts are points in a scene: changing a scene's timing means changing them too.
 */
using AppFrame;
using Stage;

namespace Scripts.Tests;

/// <summary>The cut-scenes and the screens around them. They are drawn only when pictures are kept.</summary>
public sealed class SampleStoryTests() : SampleTest(IsDrawn ? (960, 540) : null)
{
    /// <summary>
    /// Static because the base constructor's argument needs it before the instance exists. An unset
    /// variable gives null, for which Exists returns false.
    /// </summary>
    private static readonly bool IsDrawn = Directory.Exists(Environment.GetEnvironmentVariable("KEEP_PICTURES"));

    private static T Ask<T>(string code) =>
        ApplicationFrame.GetManager<LuaManager>("LuaManager")!.lua!.DoString<T>(code, "test");

    private static bool IsBossAsleep => Ask<bool>("return require('Fight/Fight').boss.isAsleep");

    /// <summary>
    /// Passes exactly the given number of frames, if at least 2: Watch(75) is 73 small ones, one
    /// after the resize and one inside Shot. The small window makes the frames that nobody looks at
    /// cheap to draw.
    /// </summary>
    private void Watch(int frames)
    {
        if (IsDrawn)
            Host.Graphics.Resize(96, 54);
        Frames(frames - 2);
        if (IsDrawn)
            Host.Graphics.Resize(960, 540);
        Frames(1);
        Shot();
    }

    [Fact]
    public void The_first_arrival_is_a_flight_with_a_typed_line_and_then_the_news()
    {
        Replay(["0 click Messagebox/Image/BtnOk", "0 wait Form/Name"]);
        StepUntil(() => !IsThere("UILoadingView"), "the login");
        Do("text Aria", "click Form/Enter", "wait CutSceneView");
        Watch(75);
        Assert.InRange(Camera.Main!.Node.Position.X, -60, -30);
        Watch(90);
        // The line is typed out bit by bit, so up to 40 characters may follow the opening words at
        // this moment.
        Assert.Matches("^A quiet town.{0,40}$", TextOf("SafeArea/Line"));
        Watch(90);
        // 255 frames, about 10 s, are still flight; the news has to be there 90 frames later.
        Assert.False(IsThere("NewsView"));
        Watch(90);
        Assert.True(IsThere("NewsView"));
        Assert.StartsWith("Aria", TextOf("Card"));
        Assert.InRange(Vector3.Distance(Camera.Main.Node.Position, PlaceOf(Hero)), 3, 10);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_warden_wakes_on_its_cue_or_when_its_entrance_is_skipped(bool skips)
    {
        EnterTown();
        // Puts the hero short of the cue, so that the walk to 88 sets off the scene. The closing
        // "return true" gives Ask a value to hand back.
        Ask<bool>("require('Fight/Fight').player:Place(require('World/Ground').At(0, 78)) return true");
        Watch(30);
        Ask<bool>("require('World/World').WalkTo(Vector3(0, 0, 88)) return true");
        Do("wait CutSceneView");
        Watch(30);
        Watch(50);
        // After 80 frames the cue has not come, so a boss awake below was woken by Escape or by
        // the next 60 frames.
        Assert.True(IsBossAsleep);
        if (skips)
            Do("key Escape");
        else
            Watch(60);
        Assert.False(IsBossAsleep);
        // Skipping closes the view at once, while the cue comes with the scene still running.
        Assert.Equal(!skips, IsThere("CutSceneView"));
        Watch(60);
        Assert.False(IsThere("CutSceneView"));
    }

    [Fact]
    public void Monsters_hurt_the_hero_only_once_a_cut_scene_is_over()
    {
        const string IsHurt = "return require('Fight/Fight').player.health < 100";
        EnterTown();
        Ask<bool>("require('Fight/Fight').player:Place(require('World/Ground').At(0, 43)) return true");
        Ask<bool>(
            "require('UI/CutScene').Play { template = 'ArrivalCut', at = Vector3.Zero, heading = 'Game', onEnd = function() end } return true"
        );
        // Six seconds within the goblins' reach: the blow that lands after Escape, from the same
        // place, proves that the scene held them back.
        Frames(150);
        Assert.False(Ask<bool>(IsHurt));
        Do("key Escape");
        StepUntil(() => Ask<bool>(IsHurt), "a goblin's blow");
    }

    [Fact]
    public void A_shared_item_is_a_link_in_the_chat_and_the_volumes_are_stored()
    {
        EnterTown();
        Do("click SafeArea/Bag");
        Watch(10);
        string name = TextOf("Details/Name");
        Do("click Details/Share");
        StepUntil(() => TextOf("Chat/Lines").Contains($"[{name}]"), "the link");
        Watch(10);
        // Calls the link's handler directly instead of touching the text; the details must then
        // show 9000 as "9,000".
        Ask<bool>("VQ.UI.AdvancedText.HrefClickEventLua(2, '9000') return true");
        Watch(10);
        Assert.Contains("9,000", TextOf("Details/Rarity"));

        Do("key Escape", "click SafeArea/Settings", "click Window/Music");
        Watch(10);
        Assert.Equal(0.5f, VQ.Manager.VQ_SoundManager.GetInstance().BGMVolume, 0.01f);
    }
}
