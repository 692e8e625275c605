/*
 * Runs character effects one after another and saves a row of six pictures for each as a PNG file.
 * Draw lists the effects and hands Strip a start action and, where something has to travel, a move
 * action that is called before each frame. Strip creates a new hero for each effect, captures it
 * at even intervals and destroys it, so effects do not mix. The camera is shared by all strips,
 * which is why the one that moves it comes last.
 */
using Stage;
using Stage.Content;
using Stage.Scenes;
using VQ.Character;

namespace Client.Tests;

/// <summary>
/// Draws each character effect on the sample's hero as a strip of pictures, for a person to look at. It runs only when
/// KEEP_PICTURES names a folder, and leaves the strips there.
/// </summary>
public sealed class CharacterEffectStrips() : FighterTest(0.05f, (Width, Height), Pack("sample/people"))
{
    private const int Width = 320;
    private const int Height = 400;
    private const int Pictures = 6;

    /// <summary>
    /// Directory.Exists returns false for null, so an unset variable skips the test just as a wrong
    /// folder does, and Strip can rely on Target having a value.
    /// </summary>
    public static bool IsWanted => Directory.Exists(Target);
    private static string? Target => Environment.GetEnvironmentVariable("KEEP_PICTURES");

    [Fact(Skip = "KEEP_PICTURES names no folder.", SkipUnless = nameof(IsWanted))]
    public void Draw()
    {
        SceneManager.LoadScene("Yard");
        Frames(2);
        Strip("rim", 3, fighter => fighter.SetRimEffect(Color.Red, 3, 2, 0.85f, 0.3f, 0.1f));
        Strip("dissolve", 3, fighter => fighter.StartDissolveEffect(1f, null));
        Strip("flash", 1, fighter => ActionProcess.PlayHurtEffect(fighter.Node));
        Strip("outline", 3, fighter => fighter.GetComponent<Effect>()!.Outline(Color.Yellow, 3, false, true, 0.85f));
        Strip("death", 3, StartDeath);
        Strip("distortion", 2, AddRingWave);
        Strip("beam", 1, StartBeam);
        // The strip covers 12 * 6 = 72 frames, or 3.6 s. The lure is placed before each frame, so
        // its starting point is never drawn.
        SceneNode lure = NewNode(default);
        Strip(
            "look-at",
            12,
            fighter =>
            {
                fighter.SetLookAtTarget(lure);
                fighter.EnableHeadLookAtPosition(true);
            },
            (_, time) => lure.Position = new(-3f * MathF.Cos(time * 1.2f), 1.6f + MathF.Sin(time * 2.5f), 2f)
        );
        // Nothing puts the camera back, so a strip added below this line would be drawn from here
        // too.
        Camera.Main!.Node.Position = new(0, 1.6f, 7f);
        // The hero runs from x = 1.2 at 3 units a second and is at 1.2 - 0.85 * 3 = -1.35 in the
        // last of the 18 frames.
        Strip("after-images", 3, StartRun, (fighter, time) => fighter.Node.Position = new(1.2f - time * 3f, 0, 0));
        Assert.Empty(Errors);
    }

    private static void StartDeath(CharacterEffectController fighter)
    {
        fighter.StartDeathPsEffect("yard/Embers", 600, 1f);
        // The dissolve ends after 8 of the strip's 18 frames. The callback hides the hero then,
        // because a finished dissolve by itself leaves the figure visible again.
        fighter.StartDissolveEffect(0.4f, () => fighter.SetRenderVisiable(false));
    }

    private static void StartBeam(CharacterEffectController fighter) =>
        fighter.StartLinkEffectX(
            fighter.m_Animator!.GetBone("Bip01 R Hand"),
            NewNode(new(-0.8f, 1.9f, 0.6f)),
            Camera.Main,
            NewBeamMaterial(),
            new(0, -0.8f, 0, 0.4f),
            new(1, 0.1f, 1, 0.1f),
            0.25f,
            0
        );

    private static void AddRingWave(CharacterEffectController fighter)
    {
        SceneObject wave = StageObject.Instantiate(PackagedResources.Load<SceneObject>("yard/Wave")!, fighter.Node);
        wave.Node.LocalPosition = new(0, 1.1f, 0.5f);
    }

    private static void StartRun(CharacterEffectController fighter)
    {
        fighter.Node.Position = new(1.2f, 0, 0);
        // Turns the hero towards negative x, the way the move action takes it.
        fighter.Node.Rotation = Quaternion.Euler(0, -90, 0);
        fighter.GetComponent<PlayableLayerAnimator>()!.SetFloat("Speed", 4);
        fighter
            .GetComponent<MotionShadowController>()!
            .StartMotionShadow(1.1f, 0.6f, 0.15f, 4, new(0.5f, 0.7f, 1f), new(0.3f, 0.8f, 1f), 3f, 0.9f);
    }

    private void Strip(
        string name,
        int framesApart,
        Action<CharacterEffectController> start,
        Action<CharacterEffectController, float>? move = null
    )
    {
        CharacterEffectController fighter = NewFighter(default, "people/Hero");
        // The hero's template need not carry these three components, yet the flash and outline
        // strips depend on them.
        foreach (Type type in new[] { typeof(HurtFlashWhite), typeof(ModelOutline), typeof(Effect) })
            fighter.Owner.GetOrAddComponent(type);
        (fighter.m_DissolveInColor, fighter.m_DissolveOutColor) = (new(1, 0.3f, 0.05f), new(1, 0.9f, 0.5f));
        start(fighter);
        Texture2D strip = new(Width * Pictures, Height, TextureFormat.Rgb8);
        for (int frame = 0; frame < Pictures * framesApart; frame++)
        {
            // Time counts from 0 in steps of 0.05 s, the frame length given to the base class.
            move?.Invoke(fighter, frame * 0.05f);
            Frames(1);
            // The last frame of each group is kept. With framesApart = 3, frames 2, 5 and 8 are
            // captured, and the integer division puts them in columns 0, 1 and 2.
            if ((frame + 1) % framesApart == 0)
                strip.SetPixels(frame / framesApart * Width, 0, Width, Height, Host.Graphics.Capture().GetPixels());
        }
        File.WriteAllBytes(Path.Combine(Target!, name + ".png"), strip.EncodeToPng());
        // Destroyed at once, since the next hero stands in the same place and its first frame runs
        // straight away.
        StageObject.DestroyNow(fighter.Owner);
    }
}
