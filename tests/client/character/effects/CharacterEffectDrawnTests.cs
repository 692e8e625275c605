/*
 * Compares pictures of two like figures to prove that an effect started on one changes its own
 * half of the picture, leaves the other half alone and is gone afterwards. The constructor loads
 * the yard and places the figures, Start maps an effect's name to the calls that begin it, and
 * ChangedPixels counts the differing pixels between two shots. The comparisons rely on the resting
 * scene drawing alike in each shot, so shadows are switched off and effects must end before the
 * next picture of rest.
 */
using Stage;
using Stage.Content;
using Stage.Scenes;
using VQ.Character;

namespace Client.Tests;

/// <summary>Two figures of one template stand side by side, one in each half of the picture.</summary>
public sealed class CharacterEffectDrawnTests : FighterTest
{
    private readonly CharacterEffectController left;

    public CharacterEffectDrawnTests()
        : base(0.05f, (240, 120))
    {
        SceneManager.LoadScene("Yard");
        Frames(2);
        StageObject.FindOne<Light>()!.Shadows = default;
        left = NewFighter(new(1.1f, 0, 0));
        NewFighter(new(-1.1f, 0, 0));
    }

    /// <summary>
    /// A pixel counts once its squared distance over all four channels passes 0.003. For a change
    /// in a single channel that means 14 steps of 255 (0.00301) count and 13 (0.0026) do not, which
    /// leaves room for rounding noise.
    /// </summary>
    private static int ChangedPixels(Texture2D before, Texture2D after, int x, int y, int width, int height) =>
        before
            .GetPixels(x, y, width, height)
            .Zip(after.GetPixels(x, y, width, height))
            .Count(pair => ((Vector4)pair.First - (Vector4)pair.Second).SqrLength > 0.003f);

    private void Start(string effect)
    {
        switch (effect)
        {
            case "flash":
                ActionProcess.PlayHurtEffect(left.Node);
                break;
            case "outline":
                left.GetComponent<Effect>()!.Outline(Color.Green, 2, false, true, 0.2f);
                break;
            case "rim":
                left.SetRimEffect(Color.Green, 2, 3, 0.2f, 0, 0.1f);
                break;
            case "dissolve":
                left.StartDissolveEffect(0.07f, null);
                break;
            case "tint":
                left.SetSpecialColorEffect(Color.Green, 1);
                break;
            case "after-image":
                // The figure steps aside just for the call and no frame runs before it steps back.
                // An after-image taken at the figure's resting place would be hidden by the body.
                left.Node.Position += Vector3.Right * 0.5f;
                left.GetComponent<MotionShadowController>()!
                    .StartMotionShadow(0.3f, 0.3f, 1, 1, Color.White, Color.White, 3, 1);
                left.Node.Position -= Vector3.Right * 0.5f;
                break;
            case "beam":
                SceneNode end = NewNode(new(1.6f, 2, 0.5f));
                left.StartLinkEffectX(left.Node, end, Camera.Main, NewBeamMaterial(), default, Vector4.One, 0.3f, 0);
                StageObject.Destroy(end.Owner, 0.2f);
                break;
            case "keyless-beam":
                // The end starts where the figure stands, so the beam has no length until the end
                // moves after one frame.
                SceneNode top = NewNode(left.Node.Position);
                left.StartLinkEffect(left.Node, top, Camera.Main, NewBeamMaterial(), default, Vector4.One, 0.3f, 0);
                Frames(1);
                top.Position = new(1.6f, 2, 0.5f); // It has a length only if it follows its end.
                break;
            case "distortion":
                SceneObject wave = PackagedResources.Load<SceneObject>("yard/Wave")!;
                wave = StageObject.Instantiate(wave, new(1, 0.9f, 0.5f), Quaternion.Identity);
                // Running the particles 0.4 s ahead makes the wave visible in the very first shot.
                wave.GetComponent<ParticleSystem>()!.Simulate(0.4f);
                StageObject.Destroy(wave, 0.2f);
                break;
        }
    }

    [Fact]
    public void Each_effect_shows_on_its_own_character_only_and_leaves_no_trace()
    {
        Texture2D plain = Shot();
        foreach (string effect in "flash outline rim dissolve tint after-image beam keyless-beam distortion".Split(' '))
        {
            Start(effect);
            Texture2D shot = Shot();
            // More than 150 of the half's 14400 pixels must change, about one percent, while the
            // other half may not change at all.
            Assert.True(ChangedPixels(plain, shot, 0, 0, 120, 120) > 150, $"The {effect} does not show.");
            Assert.True(ChangedPixels(plain, shot, 120, 0, 120, 120) == 0, $"The {effect} shows on the other.");
            // The tint was started without a duration, so it is taken back by hand, as are the
            // beams. The other effects run out by themselves: the longest times passed in Start
            // are 0.3 s, and seven frames of 0.05 s make 0.35 s.
            left.SetSpecialColorEffect(Color.Green, 0);
            left.StopLinkEffect();
            Frames(7);
            Assert.True(ChangedPixels(plain, Shot(), 0, 0, 240, 120) == 0, $"The {effect} stays.");
        }
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_holes_of_a_dissolve_do_not_move_with_the_tiling_which_the_flash_does_not_share()
    {
        left.StartDissolveEffect(0.1f, null);
        // One frame is 0.05 s, half of the 0.1 s dissolve. The pause then keeps both shots at the
        // same stage, so that the tiling is the one difference between them.
        Frames(1);
        left.PauseDissolveEffect(true);
        Texture2D halfGone = Shot();
        left.renderers![0]!.Material!.MainTextureScale = new(3, 2);
        Assert.Equal(0, ChangedPixels(halfGone, Shot(), 0, 0, 120, 120));
    }

    [Fact]
    public void The_flash_covers_every_sub_mesh_costs_nothing_at_rest_and_dissolves_with_the_body()
    {
        SkinnedRenderer body = left.GetComponentInChildren<SkinnedRenderer>()!;
        // The mesh is shared with the other figure, so a copy is split. All triangles but the last
        // go to sub-mesh 0 and the last one to sub-mesh 1; a flash that reached just the last
        // sub-mesh would change a single triangle and miss the 150 pixels.
        Mesh halves = StageObject.Instantiate(body.SharedMesh!);
        int[] all = halves.Triangles;
        halves.SubMeshCount = 2;
        halves.SetTriangles(all[..^3], 0);
        halves.SetTriangles(all[^3..], 1);
        body.SharedMesh = halves;
        // Repeating the body's material at the front gives both sub-meshes one and moves the flash
        // and outline materials one slot back.
        body.SharedMaterials = [body.SharedMaterial, .. body.SharedMaterials];
        Texture2D plain = Shot();
        int drawsAtRest = Host.Graphics.Stats.Draws;

        left.GetComponent<HurtFlashWhite>()!.Handle(Color.Black, false, 0);
        Assert.True(ChangedPixels(plain, Shot(), 0, 0, 120, 60) > 150);
        // The three extra draws are the two sub-meshes here and the figure's second skinned mesh.
        // The count at rest has to be read before the flash starts.
        Assert.Equal(drawsAtRest + 3, Host.Graphics.Stats.Draws);

        // Just longer than one frame of 0.05 s, so the next shot catches the dissolve almost
        // complete but not ended. Once ended, the figure would be drawn whole again. The flash is
        // still on, and hiding the renderers must change nothing, so no flash may be left over the
        // vanished body.
        left.StartDissolveEffect(0.0501f, null);
        Texture2D dissolved = Shot();
        left.SetRenderVisiable(false);
        Assert.Equal(0, ChangedPixels(dissolved, Shot(), 0, 0, 120, 120));
    }
}
