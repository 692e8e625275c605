/*
 * Checks the after-images that a MotionShadowController leaves behind a fighter: when they appear
 * and fade, where they stay and what ends a burst. The constructor makes one fighter and starts
 * its walk. Each test then calls Start, which uses the same numbers every time, steps time with
 * Frames and looks at the stage through Ghosts. The field calls counts completions, which tells a
 * burst that ran out from one that was cut off.
 */
using Stage;

namespace Client.Tests;

public sealed class MotionShadowTests : FighterTest
{
    private readonly MotionShadowController controller;
    private int calls;

    public MotionShadowTests()
    {
        controller = NewFighter().GetComponent<MotionShadowController>()!;
        controller.GetComponent<Animator>()!.Play("Walk");
    }

    private static MeshRenderer[] Ghosts(bool idleToo = false) =>
        [.. StageObject.FindAll<MeshRenderer>(idleToo).Where(ghost => ghost.Name == "motionShadow")];

    private void Start() =>
        controller.StartMotionShadow(0.7f, 0.5f, 0.1f, 3, Color.Red, Color.Blue, 2, 0.5f, () => calls++);

    [Fact]
    public void A_burst_spawns_at_its_interval_fades_calls_back_and_is_freed_ten_seconds_later()
    {
        Start();
        MeshRenderer first = Ghosts()[0];
        // These exact objects are held so that the last assertion can see them destroyed; a
        // destroyed object compares equal to null.
        StageObject?[] assets = [first.SharedMaterial, first.GetComponent<MeshFilter>()!.SharedMesh];
        Assert.Equal(0.4f, BlockOf(first).GetFloat("_AlphaScale"), 0.001f);
        Assert.Equal((Color.Red, 0.1f), (first.SharedMaterial!.Color, first.SharedMaterial.GetFloat("_Glossiness")));
        Assert.Equal(Color.Blue, first.SharedMaterial.GetColor("_Rimcolor"));
        Assert.Equal(2f, first.SharedMaterial.GetFloat("_Rimpower"));
        // One entry is taken before the first frame and one after each of the eight. Ghosts come
        // in pairs at three moments, hence 2, 4, 6, and "!" marks that the callback has run.
        List<string> seen = [$"{Ghosts().Length}"];
        for (int frame = 1; frame <= 8; frame++)
        {
            Frames(1);
            seen.Add($"{Ghosts().Length}{(calls > 0 ? "!" : "")}");
        }
        // Rounding keeps the first two ghosts, by then fully transparent, for one more frame.
        Assert.Equal("2 4 6 6 6 6 2 0! 0!", string.Join(' ', seen));

        Frames(96);
        Assert.Equal(6, Ghosts(idleToo: true).Length);
        Frames(4);
        Assert.Equal((0, 1), (Ghosts(idleToo: true).Length, calls));
        Assert.All(assets, asset => Assert.True(asset == null));
    }

    [Fact]
    public void A_ghost_stays_where_the_scaled_and_turned_character_was()
    {
        controller.Node.Position = new(3, 0, 4);
        controller.Node.Rotation = Quaternion.Euler(0, 90, 0);
        controller.Node.LocalScale = Vector3.One * 2;
        Frames(3);
        Bounds body = controller.GetComponentInChildren<SkinnedRenderer>()!.Bounds;
        Start();
        // Moving away after the snapshot shows that the ghost does not follow.
        controller.Node.Position = Vector3.Zero;
        Frames(1);
        Assert.Equal(0, Vector3.Distance(body.Center, Ghosts()[0].Bounds.Center), 0.15f);
        Assert.Equal(0, Vector3.Distance(body.Extents, Ghosts()[0].Bounds.Extents), 0.15f);
    }

    [Fact]
    public void A_new_burst_reuses_the_ghosts_and_a_break_or_a_switch_off_ends_it_unheard()
    {
        Start();
        Frames(2);
        Start();
        Assert.Equal((2, 6), (Ghosts().Length, Ghosts(idleToo: true).Length));
        controller.BreakMotionShadow();
        Frames(10);
        Assert.Equal((0, 6), (Ghosts().Length, Ghosts(idleToo: true).Length));

        Start();
        controller.Owner.SetActive(false);
        // A start while switched off must make no ghost and leave no callback for later.
        Start();
        Frames(1);
        Assert.Empty(Ghosts(idleToo: true));
        controller.Owner.SetActive(true);
        Frames(10);
        Assert.Equal(0, calls);
    }
}
