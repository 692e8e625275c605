/*
 * Plays each fade at three frame rates and fails if the picture changes by a leap or flickers on
 * the way. Watch does the work: it hands the start action to LateCall, which runs it late in the
 * next frame, collects a shot per frame and judges the differences between neighbours. The single
 * test chains its fades, each beginning in the state the last one left, so their order matters.
 * Pictures of the empty and the whole scene, taken early, check that the fades end where they
 * should.
 */
using Stage;
using Stage.Scenes;
using VQ.Character;

namespace Client.Tests;

/// <summary>
/// Fades of characters and of their environment, watched frame by frame. A second camera shows them in a corner, as a
/// player's portrait does.
/// </summary>
public sealed class FadeStepsDrawnTests : FighterTest
{
    /// <summary>
    /// Set by the test before its first Watch, which derives the number of frames from it.
    /// </summary>
    private float fadeTime;
    private readonly LateCall late;
    private readonly ESystemDriver driver;

    public FadeStepsDrawnTests()
        : base(0.1f, (120, 90))
    {
        SceneManager.LoadScene("Yard");
        Frames(2);
        Camera small = EffectTest.AddSmallCamera();
        small.Node.SetPositionAndRotation(new(0, 1.3f, 4.2f), Quaternion.Euler(5, 180, 0));
        late = new SceneObject().AddComponent<LateCall>();
        driver = AddEnvironment();
        Frames(2);
    }

    private static ESystemDriver AddEnvironment()
    {
        SceneObject sky = new("Sky");
        // Kept inactive until the fields are filled, so that the components first become active
        // with their settings in place.
        sky.SetActive(false);
        ESystem system = sky.AddComponent<ESystem>();
        system.ShadowLight = StageObject.FindOne<Light>();
        system.PelorFog = sky.AddComponent<PelorFog>();
        (system.FogDayStart, system.FogDayEnd) = (system.FogNightStart, system.FogNightEnd) = (10, 50);
        (system.FogDustStart, system.FogDustEnd, system.FogDustColor) = (0, 10, Color.Yellow);
        ESystemDriver driver = sky.AddComponent<ESystemDriver>();
        driver.m_ESystem = system;
        sky.SetActive(true);
        return driver;
    }

    [Theory]
    [InlineData(10)]
    [InlineData(30)]
    [InlineData(144)]
    public void No_fade_jumps_in_any_frame(int rate)
    {
        Host.Clock.Step = 1f / rate;
        // Leaves at least five frames to a fade: 0.5 s at 10 frames a second. At 30 and 144 the
        // lower bound of 0.2 s applies, which is 6 and about 29 frames.
        fadeTime = MathF.Max(0.2f, 5f / rate);
        Color32[] empty = Shot().GetPixels32();
        CharacterEffectController fighter = null!;

        // The figure is created inside the late call, so its very first picture must already show
        // it at the start of the fade and not whole.
        Watch("appearing", () => (fighter = Spawn()).StartDissolveEffect(fadeTime, null, fadeIn: true));
        Color32[] whole = Shot().GetPixels32();
        Watch("rim", () => fighter.SetRimEffect(Color.Green, 2, 2, fadeTime * 1.6f, fadeTime * 0.6f, fadeTime * 0.4f));
        var fade = fighter.Owner.AddComponent<RenderCrossFadeController>();
        Watch("fading out", () => fade.StartRenderFade(fadeTime, false, () => fighter.SetRenderVisiable(false)));
        Assert.Equal(empty, Shot().GetPixels32());
        fighter.SetRenderVisiable(true);
        // The renderers are visible again, and a shot taken now would show the whole figure. The
        // fade has to be judged against the last picture seen, the empty one.
        Watch("fading in", () => fade.StartRenderFade(fadeTime, true), from: empty);

        Watch("nightfall", () => driver.StartDay2NightFade(fadeTime, 0, 1));
        Watch("a light at night", () => driver.StartMainLightFade(fadeTime, true, Color.Red));
        Watch("its end", () => driver.StartMainLightFade(fadeTime, false, Color.Red));
        Watch("dawn", () => driver.StartDay2NightFade(fadeTime, 0, 0));
        Watch("dust", () => driver.StartWeatherFade(3, fadeTime, 1, true));
        Watch("its fog", () => driver.StartFogFade(fadeTime, true));
        Watch("a forced fog", () => driver.StartForceChangeFog(0, 8, Color.Blue, true, fadeTime));
        Watch("another", () => driver.StartForceChangeFog(0, 8, Color.Red, true, fadeTime));
        Watch("no forced fog", () => driver.StartForceChangeFog(0, 8, Color.Red, false, fadeTime));
        Watch("no fog", () => driver.StartFogFade(fadeTime, false));
        Watch("no dust", () => driver.StartWeatherFade(3, fadeTime, 1, false));
        // Each change to the environment above has been taken back by a later one, so the scene
        // must match the earlier picture exactly. A fade added to the chain needs its opposite
        // too.
        Assert.Equal(whole, Shot().GetPixels32());

        Watch("vanishing", () => fighter.StartDissolveEffect(fadeTime, () => StageObject.Destroy(fighter.Owner)));
        Assert.Equal(empty, Shot().GetPixels32());
    }

    /// <summary>Starts late in a frame, so that its picture shows the effect before the effect's first step.</summary>
    private void Watch(string name, Action start, Color32[]? from = null)
    {
        List<Color32[]> shots = [from ?? Shot().GetPixels32()];
        late.Call = start;
        // The factor 1.6 covers the rim, the longest effect, and a few frames are left to settle.
        // At 30 frames a second 0.2 * 1.6 * 30 + 2 = 11.6, which makes 12 shots.
        for (int frame = 0; frame <= fadeTime * 1.6f / Time.Delta + 2; frame++)
            shots.Add(Shot().GetPixels32());
        float[] steps = [.. shots.Zip(shots.Skip(1), Difference)];
        string all = string.Join(' ', steps.Select(step => step.ToString("0.0")));
        Assert.True(steps.Max() > 0.1f, $"{name} does not show: {all}");
        // Neighbours within about 0.05 s are looked at: 1 frame to either side at 10 frames a
        // second, 2 at 30 and 8 at 144.
        int near = 1 + (int)(0.05f / Time.Delta); // Dithering has few steps, with still frames between them.
        for (int i = 0; i < steps.Length; i++)
        {
            // A step is measured against its largest neighbour, itself left out. If that is 1.0, a
            // step of 4.0 exceeds 3 * 1.0 + 0.3 and is a jump. The 0.3 lets small changes pass
            // beside still frames.
            float others = steps.Where((_, at) => at != i && Math.Abs(at - i) <= near).Max();
            Assert.True(steps[i] < 3f * others + 0.3f, $"{name} jumps in frame {i}: {all}");
            // Two steps in one direction add up to about the direct difference between the outer
            // shots. Going 2.0 away and 2.0 back gives 4.0 against a direct difference of 0, which
            // fails; a steady fade gives 4.0 against 2 * 4.0 + 0.3.
            if (i > 0)
                Assert.True(
                    steps[i - 1] + steps[i] < 2f * Difference(shots[i - 1], shots[i + 1]) + 0.3f,
                    $"{name} flickers in frame {i}: {all}"
                );
        }
    }

    /// <summary>The mean difference of a pixel, in steps of 1/255.</summary>
    private static float Difference(Color32[] a, Color32[] b)
    {
        // Alpha is left out. If red alone is off by 3 in all pixels, the result is 1.
        long sum = 0;
        for (int i = 0; i < a.Length; i++)
            sum += Math.Abs(a[i].R - b[i].R) + Math.Abs(a[i].G - b[i].G) + Math.Abs(a[i].B - b[i].B);
        return sum / 3f / a.Length;
    }

    /// <summary>
    /// Unlike NewFighter it runs no frame, which is needed because it is called from within one.
    /// </summary>
    private static CharacterEffectController Spawn() =>
        StageObject.Instantiate(PackagedResources.Load<CharacterEffectController>("fighter/Fighter")!);

    private sealed class LateCall : ScriptComponent
    {
        public Action? Call;

        /// <summary>
        /// The field is emptied before the action runs, so an action runs once and later frames do
        /// nothing until Watch sets another.
        /// </summary>
        protected override void EachLateFrame() => Interlocked.Exchange(ref Call, null)?.Invoke();
    }
}
