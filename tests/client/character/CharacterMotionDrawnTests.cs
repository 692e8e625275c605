using Stage;
using Tests;

namespace Client.Tests;

/// <summary>Each test draws a strip of six moments and compares it with the picture of that name.</summary>
public sealed class CharacterMotionDrawnTests : DrawnTest
{
    private const int Width = 240;
    private const int Height = 260;
    private const int Moments = 6;

    private readonly Camera camera;

    public CharacterMotionDrawnTests()
        : base(Width, Height, Actors.Content.Value)
    {
        camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.ClearFlags = CameraClear.SolidColor;
        camera.BackgroundColor = new(0.7f, 0.8f, 0.9f);
        camera.FieldOfView = 26;
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Node.EulerAngles = new(35, -25, 0);
    }

    [Fact]
    public void The_state_machine_fades_to_a_clip()
    {
        PlayableAnimator actor = Actors.New<PlayableAnimator>("Plain");
        actor.Node.EulerAngles = new(0, 170, 0);
        actor.Init();
        actor.Play("Cheer");
        AssertLooksLike("fade", Strip(actor, 4));
    }

    [Fact]
    public void The_upper_body_attacks_while_the_legs_run()
    {
        PlayableLayerAnimator actor = SideOn();
        actor.SetFloat("RunSpeed", 1);
        Frames(10);
        actor.Play("Skill01", (int)EActiveLayerIndex.MixUpAndDown);
        AssertLooksLike("attack", Strip(actor, 8));
    }

    [Fact]
    public void Hair_trails_behind_a_dash_and_swings_back()
    {
        PlayableLayerAnimator actor = SideOn();
        int frame = 0;
        AssertLooksLike("hair", Strip(actor, 5, () => actor.Node.Translate(0, 0, frame++ is > 0 and < 15 ? 0.08f : 0)));
    }

    [Fact]
    public void A_ragdoll_falls_and_recovers()
    {
        Actors.AddFloor();
        CustomRagdoll actor = SideOn().GetComponent<CustomRagdoll>()!;
        actor.AddForce(-actor.Node.Forward, 500);
        int frame = 0;
        AssertLooksLike("ragdoll", Strip(actor, 16, () => actor.Enabled = frame++ < 75));
    }

    [Fact]
    public void A_part_that_is_put_on_moves_with_the_body()
    {
        PlayableLayerAnimator actor = SideOn();
        actor.Node.EulerAngles = new(0, 130, 0);
        actor.SetFloat("RunSpeed", 1);
        int frame = 0;
        AssertLooksLike("armor", Strip(actor, 8, () => _ = frame++ == 12 ? actor.WearArmor() : null));
    }

    private PlayableLayerAnimator SideOn()
    {
        PlayableLayerAnimator actor = Actors.New<PlayableLayerAnimator>("Layered");
        actor.Node.EulerAngles = new(0, 90, 0);
        Frames(2);
        return actor;
    }

    private Texture2D Strip(Component actor, int framesApart, Action? eachFrame = null)
    {
        Texture2D strip = new(Width * Moments, Height, TextureFormat.Rgb8);
        for (int frame = 0; frame <= (Moments - 1) * framesApart; frame++)
        {
            eachFrame?.Invoke();
            camera.Node.Position = new(actor.Bone("Bip01 Pelvis").Position.X, 1.05f, -5);
            camera.Enabled = frame % framesApart == 0;
            Frames(1);
            if (camera.Enabled)
                strip.SetPixels(frame / framesApart * Width, 0, Width, Height, Host.Graphics.Capture().GetPixels());
        }
        KeepPicture(strip, TestContext.Current.TestMethod!.MethodName);
        return strip;
    }
}
