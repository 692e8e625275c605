namespace Stage.Tests;

public sealed class AnimationDrawnTests : DrawnTest
{
    public AnimationDrawnTests()
        : base(content: AuthoredAnimationTests.People.Value)
    {
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.ClearFlags = CameraClear.SolidColor;
        camera.BackgroundColor = new(0.7f, 0.8f, 0.9f);
        camera.FieldOfView = 25;
        camera.Node.Position = new(0, 0.9f, -5);
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Node.EulerAngles = new(35, -25, 0);
    }

    [Fact]
    public void A_figure_of_limbs_walks()
    {
        for (int i = 0; i < 4; i++)
        {
            Animator hero = AuthoredAnimationTests.NewHero();
            hero.Node.SetPositionAndRotation(new(i * 0.9f - 1.35f, 0, 0), Quaternion.Euler(0, 90 + i * 30, 0));
            hero.Play("Walk", 0, i * 0.25f);
        }
        AssertLooksLike("walk", Shot());
    }

    [Theory]
    [InlineData(AnimatorCulling.AlwaysAnimate, true, true)]
    [InlineData(AnimatorCulling.CullUpdateTransforms, true, false)]
    [InlineData(AnimatorCulling.CullCompletely, false, false)]
    public void Out_of_view_the_culling_mode_decides_what_goes_on(AnimatorCulling mode, bool travels, bool poses)
    {
        Animator hero = AuthoredAnimationTests.NewHero();
        (hero.Culling, hero.ApplyRootMotion, hero.Node.Position) = (mode, true, new(50, 0, 0));
        SceneNode thigh = hero.GetBone("Bip01 L Thigh")!;
        Frames(2);
        var (position, rotation) = (hero.Node.Position, thigh.LocalRotation);
        Frames(2);
        Assert.Equal((travels, poses), (position != hero.Node.Position, rotation != thigh.LocalRotation));

        hero.Node.Position = Vector3.Zero;
        Frames(2);
        Assert.NotEqual(rotation, thigh.LocalRotation);
    }
}
