/*
 * Checks how night, weather, fog, areas and tints of the main light combine in the environment and
 * reach the shaders. Most tests start a fade through Driver, let time pass with Frames or Seconds,
 * and read the result from Sky, Sun or the global shader values; areas react to the position of
 * Eye instead. Expected numbers are mostly points on a linear fade, with a frame of 0.02 seconds.
 * Several fades may run at once, so many tests start one while another is under way and check
 * which value wins and where the next one begins.
 */
using Stage;
using Tweening;

namespace Client.Tests;

public sealed class DaylightTests : EnvironmentTest
{
    [Fact]
    public void Without_an_environment_the_globals_are_those_of_a_white_light()
    {
        ESystem.ResetGlobalParams();
        AssertGlobal("_GlobalSceneColor", 1, 1, 1, 1);
        AssertGlobal("_GlobalCharacterFillLightDir", 0, 0, -1);
        AssertGlobal("_GlobalSceneGISpecAdjust", 0.375f, 0.625f);
        AssertGlobal("_GlobalCharacterGISpecAdjust", 0.375f, 0.875f);
    }

    [Fact]
    public void The_lights_reach_the_shaders_with_the_brightness_and_the_night()
    {
        // Brightness 1 doubles the light: the sun's intensity of 2 arrives as 4, and the night's
        // 0.3 below as 0.6, there tinted cyan.
        Driver.SetGlobalBrightness(1);
        Frames(1);
        AssertGlobal("_GlobalSceneMainLightColor", 4, 4, 4, 1);
        AssertGlobal("_GlobalSkinMainLightColor", 4, 4, 4, 0.5f);
        AssertGlobal("_GlobalCharacterFillLightColor", 2, 2, 2, 2);
        AssertGlobal("_GlobalSceneGISpecAdjust", 0.75f, 1);

        Sky.D2NColor = Color.Cyan;
        Sky.D2NRolePercentageOffset = 0.5f;
        Driver.StartDay2NightFade(0, 0, 1);
        Frames(1);
        AssertGlobal("_GlobalSceneColor", 0, 0.6f, 0.6f, 1);
        AssertGlobal("_GlobalEffectColor", 0.4206f, 0.4206f, 0.4206f, 1);
        AssertGlobal("_GlobalCharacterMainLightColor", 0, 0, 2, 4);
        AssertFloat("_GlobalT2CD2N", 0.7f);
        AssertFloat("_GlobalRoleT2CD2N", 0.5f);
    }

    [Fact]
    public void Night_falls_from_the_time_already_passed_and_hides_objects_only_at_its_end()
    {
        int calls = 0;
        // The fade lasts 10 seconds, of which 2 count as passed, so 3 more lead to 0.5. The fog's
        // end is then halfway from 200 by day to 100 by night.
        Driver.StartDay2NightFade(10, 2, 1, () => calls++);
        Seconds(3);
        Assert.Equal(0.5f, Sky.D2NPercentage, 1e-3f);
        Assert.Equal(0.35f, Particles("Flies").Size.Max, 0.01f);
        Assert.Equal(150f, Sky.PelorFog!.FogEnd, 0.5f);
        // At half night the lens flare is already off, but the rainbow stays until the fade is
        // complete, when the callback runs too.
        Assert.Equal((0, true, false), (calls, Get<Renderer>("Rainbow").Enabled, Sky.LensFlare1!.Enabled));
        Seconds(5.1f);
        Assert.Equal((1, false), (calls, Get<Renderer>("Rainbow").Enabled));
    }

    [Fact]
    public void The_time_of_day_advances_by_one_frame_in_each_interval_and_turns_the_lights()
    {
        Driver.StartTimeSystemFade(1, 0.2f, true);
        // Nothing is written before the first interval ends. The later 0.24 is the starting 0.2
        // plus two frames of 0.02 over a duration of 1, and it turns the sun by 0.24 * 360 = 86.4
        // degrees.
        Seconds(3.9f);
        Assert.Equal(0, Sky.Timer);
        Seconds(4.3f);
        Assert.Equal(0.24f, Sky.Timer, 1e-4f);
        Assert.True(Sun.Node.Forward.Near(Quaternion.Euler(40, 10 + 0.24f * 360, 0) * Vector3.Forward));
    }

    [Fact]
    public void A_screen_that_interrupts_gets_neutral_colours_and_the_night_waits_for_it()
    {
        Driver.StartDay2NightFade(0, 0, 1);
        Frames(1);
        // Only the shader values become neutral; the night is kept and comes back when the
        // interruption ends.
        Driver.InterruptByUIMode(true);
        Frames(1);
        AssertGlobal("_GlobalCharacterColor", 1, 1, 1, 1);
        AssertFloat("_GlobalT2CD2N", 0);
        Driver.InterruptByUIMode(false);
        Frames(1);
        AssertGlobal("_GlobalCharacterColor", 0.3f, 0.3f, 0.3f, 1);
        AssertFloat("_GlobalT2CD2N", 0.7f);
    }

    [Fact]
    public void The_main_light_also_fades_while_it_snows()
    {
        Driver.StartWeatherFade(Snow, 0, 0.2f, true);
        Frames(2);
        Driver.StartMainLightFade(0.1f, true, Color.Red);
        Seconds(0.2f);
        Assert.Equal(Color.Red, Sun.Color);
    }

    /// <summary>
    /// The first value stops the bright fade halfway, the second lets it finish. In both cases its
    /// way back is cut short by a fade without an intensity, which must still bring the intensity
    /// back to 2 in the end.
    /// </summary>
    [Theory]
    [InlineData(0.05f)]
    [InlineData(0.2f)]
    public void A_fade_of_colour_alone_ends_a_brighter_one_that_it_cut_short(float seconds)
    {
        Driver.StartMainLightFade(0.1f, true, Color.Red, 6);
        Seconds(seconds);
        Driver.StartMainLightFade(0.1f, false, Color.Red, 6);
        Driver.StartMainLightFade(0.1f, true, Color.Blue);
        Seconds(0.2f);
        Driver.StartMainLightFade(0.1f, false, Color.Blue);
        Seconds(0.2f);
        Assert.Equal((Color.White, 2f), (Sun.Color, Sun.Intensity));
    }

    /// <summary>
    /// An intensity of 0 leaves the light's own 2 in place.
    /// </summary>
    [Theory]
    [InlineData(0f, 2f)]
    [InlineData(6f, 6f)]
    public void The_main_light_fades_to_a_colour_and_back(float intensity, float reached)
    {
        Driver.StartMainLightFade(0.4f, true, Color.Red, intensity);
        Seconds(0.2f);
        Assert.Equal(0.5f, Sun.Color.G, 1e-3f);
        Seconds(0.3f);
        Assert.Equal((Color.Red, reached), (Sun.Color, Sun.Intensity));
        // A new fade starts from the present state: one frame of a second-long fade moves the
        // intensity by only 0.04 towards 4.
        Driver.StartMainLightFade(1, true, Color.Blue, 4);
        Frames(1);
        Assert.Equal(reached, Sun.Intensity, 0.1f);
        // A duration of 0 takes effect within the call, and restores the white light although the
        // colour passed is not the one last faded to.
        Driver.StartMainLightFade(0, false, Color.Red, 4);
        Assert.Equal((Color.White, 2f), (Sun.Color, Sun.Intensity));
    }

    [Fact]
    public void The_fog_follows_the_weather_after_its_delay_and_a_callback_can_start_the_next_fade()
    {
        int calls = 0;
        Driver.StartWeatherFade(Rain, 0, 0.2f, true);
        // One second of delay and two of fading end at 3 seconds. The callback then starts the way
        // back, which has a delay of its own, so the rain's fog still stands at 3.4 seconds and is
        // gone at 5.4.
        Driver.StartFogFade(2, true, 1, () => Driver.StartFogFade(1, false, 1, () => calls++));
        Seconds(0.9f);
        Assert.Equal(100f, Sky.CurFogStart);
        Seconds(2.5f);
        Assert.Equal((10f, 30f), (Sky.PelorFog!.FogStart, Sky.PelorFog.FogEnd));
        Seconds(2);
        Assert.Equal((100f, 1), (Sky.CurFogStart, calls));
    }

    [Fact]
    public void A_forced_fog_holds_through_a_change_of_weather_until_it_is_released()
    {
        int calls = 0;
        Driver.StartForceChangeFog(100, 300, Color.Red, true, 0, () => calls++);
        // With a duration of 0 the callback has run before the call returns.
        Assert.Equal(1, calls);
        Driver.StartWeatherFade(Rain, 0, 0.2f, true);
        Driver.StartFogFade(0, true);
        Frames(3);
        // The first value fits -2 / (end - start): 100 to 300 gives -0.01, and the rain's 10 to 30
        // gives -0.1 below. The forced fog wins although the weather's own fog has been set
        // meanwhile.
        AssertGlobal("_GlobalFogParams", -0.01f, 0, 1);
        AssertGlobal("_GlobalFogColor", 1, 0, 0, 1);

        Driver.StartForceChangeFog(100, 300, Color.Red, false, 0.2f);
        Seconds(0.1f);
        Assert.Equal(55f, Sky.PelorFog!.FogStart, 1e-2f); // halfway to the fog of the new weather
        Seconds(0.2f);
        AssertGlobal("_GlobalFogParams", -0.1f, 0, 1);
    }

    [Fact]
    public void A_forced_fog_outlasts_its_environment_s_absence_and_fades_into_the_next()
    {
        Driver.StartForceChangeFog(10, 20, Color.Red, true, 0);
        // Switching the owner off and on must not lose the forced fog.
        Sky.Owner.SetActive(false);
        Sky.Owner.SetActive(true);
        Frames(1);
        Assert.Equal(10f, Sky.PelorFog!.FogStart);

        Driver.StartForceChangeFog(30, 40, Color.Red, true, 0.2f);
        Seconds(0.1f);
        Assert.Equal(20f, Sky.PelorFog.FogStart, 1e-3f);
        Driver.StartForceChangeFog(30, 40, Color.Red, false, 0.2f);
        Frames(1);
        // The release starts from the 20 reached so far, not from the 30 aimed at: a tenth of the
        // way to 100 is 28.
        Assert.Equal(28f, Sky.PelorFog.FogStart, 1e-3f);
        Seconds(0.2f);
        Assert.Equal(100f, Sky.PelorFog.FogStart);
    }

    [Fact]
    public void The_night_s_fog_comes_although_the_weather_changes_in_the_same_frame()
    {
        Driver.StartWeatherFade(Rain, 0, 0.2f, true);
        Frames(2);
        Driver.StartDay2NightFade(0, 0, 1);
        Driver.StartWeatherFade(Clear, 0, 0.2f, true);
        Frames(2);
        // The night's fog runs from 0 to 100, which the weather change started right after it must
        // not cancel.
        Assert.Equal((0f, 100f), (Sky.PelorFog!.FogStart, Sky.PelorFog.FogEnd));
    }

    [Fact]
    public void The_fog_reaches_the_shaders_in_the_same_frame_as_the_night()
    {
        Driver.StartDay2NightFade(0, 0, 1);
        // A single frame, so the fog must be written after the night has changed it, not one frame
        // later.
        Frames(1);
        AssertFloat("_GlobalT2TD2N", 1);
        AssertGlobal("_GlobalFogParams", -0.02f);
    }

    [Fact]
    public void A_tint_of_the_main_light_begins_with_the_night_s_light()
    {
        Driver.StartDay2NightFade(0, 0, 1);
        Frames(2);
        Driver.StartMainLightFade(1, true, Color.Red);
        Frames(1);
        // The night's light is blue, so neither end of this fade has any green. A fade that
        // started from the white daylight would still show nearly 1 here.
        Assert.Equal(0f, Sun.Color.G);
    }

    [Fact]
    public void A_height_fog_adds_its_ramp_and_a_fog_that_is_off_writes_zeros()
    {
        Sky.PelorFog!.FogHeightOn = true;
        Frames(1);
        AssertGlobal("_GlobalFogParams1", -0.02f, 0.05f, 2, -0.5288f);
        // Takes effect without a frame in between.
        Driver.EnableFog(false);
        AssertGlobal("_GlobalFogParams", 0);
    }

    [Fact]
    public void Turning_back_in_mid_fade_keeps_the_time_that_is_left()
    {
        var cave = Get<ESystemAreaController>("Cave");
        Eye.Position = new(50, 0, 0);
        Seconds(0.2f);
        Assert.Equal(0.4f, cave.CurAreaPercentage, 1e-3f);
        Eye.Position = new(60, 0, 0);
        Frames(1);
        // After 0.2 of 0.5 seconds the blend is at 0.4. Turning back mirrors it to 0.6, so that
        // the way out takes the 0.3 seconds that were left of the way in, and one frame then takes
        // off 0.04.
        Assert.Equal(0.6f - 0.02f / 0.5f, cave.CurAreaPercentage, 1e-3f);
        // Together with the frame before, 0.28 seconds have passed, just short of the 0.3; the
        // next 0.04 go beyond it.
        Seconds(0.26f);
        Assert.True(cave.Fading);
        Seconds(0.04f);
        Assert.Equal((0f, false), (cave.CurAreaPercentage, ESystemAreaController.CurrentController == cave));
    }

    /// <summary>The picture of the same frame must not flash, and nothing neutral may stay behind.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_environment_that_replaces_another_in_one_frame_shows_its_own_values(bool destroy)
    {
        SceneObject place = new("Next");
        // Kept inactive until its fields are set, so that it does not start with defaults.
        place.SetActive(false);
        PelorFog fog = place.AddComponent<PelorFog>();
        ESystem next = place.AddComponent<ESystem>();
        (next.PelorFog, next.FogNightEnd, next.FogRainEnd) = (fog, 50, 50);
        (next.GlobalBrightness, next.D2NPercentage) = (-0.25f, 0.5f);
        (next.RainMinDark, next.RainAudioName) = (0f, "Rain");
        place.SetActive(true);
        // Both environments are in full rain, so any drop in the wetness, the keywords or the
        // sound comes from the handover itself.
        foreach (ESystem sky in new[] { Sky, next })
            sky.UpdateWeather(ESystem.EWeatherType.Rain, 1);
        Frames(3);
        // The tween is shorter than a frame, so it completes in the first frame checked below and
        // removes the old environment in the middle of that frame's updates rather than between
        // two frames.
        Tweens
            .To(_ => { }, 0f, 1f, 0.01f)
            .OnComplete(() =>
            {
                if (destroy)
                    StageObject.Destroy(Sky.Owner);
                else
                    Sky.Owner.SetActive(false);
            });
        for (int frame = 0; frame < 3; frame++)
        {
            Frames(1);
            AssertFloat("_GlobalBrightness", -0.25f);
            AssertFloat("_GlobalT2TD2N", 0.5f);
            AssertFloat("_GlobalWet", 1);
            AssertFloat("_GlobalSkyChange", 1);
            Assert.True(Shader.IsKeywordEnabled("WEATHER_RAIN_ON") && Shader.IsKeywordEnabled("WEATHER_SKY_ON"));
            Assert.NotEqual(Vector4.Zero, Shader.GetGlobalVector("_GlobalFogParams"));
            Assert.True(Plays("Rain"));
        }
    }

    [Fact]
    public void A_simulated_light_dims_the_scene()
    {
        Sky.m_PLSimulator = Sky.Owner.AddComponent<PLightSimulator>();
        Driver.StartPointLightSimulator(Eye, Vector3.One, 0.75f, 0.1f, Vector3.Zero, 3, Color.Red, 1, 0, 2, 0.1f);
        Seconds(0.5f);
        // The scene keeps 1 - 0.75 of its colour.
        AssertGlobal("_GlobalSceneColor", 0.25f, 0.25f, 0.25f, 1);
    }

    /// <summary>
    /// In 0.1 seconds a fade of 0.5 gets to 0.2, while a fade time of 0 gets to 1 at once instead
    /// of dividing by zero.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 0.2f)]
    [InlineData(0f, 1f)]
    public void An_area_blends_its_brightness_and_fog_in_and_fully_out_again(float fadeTime, float soon)
    {
        var cave = Get<ESystemAreaController>("Cave");
        cave.m_FadeTime = fadeTime;
        Eye.Position = new(55, 99, 0); // on a face of the box, whose height does not count
        Seconds(0.1f);
        Assert.Equal(soon, cave.CurAreaPercentage, 1e-3f);
        Seconds(0.5f);
        AssertFloat("_GlobalBrightness", -0.5f);
        Assert.Equal(20f, Sky.PelorFog!.FogStart);

        // Just outside the face at x = 55, which itself still counts as inside.
        Eye.Position = new(55.1f, 0, 0);
        Seconds(0.6f);
        Assert.True(ESystemAreaController.CurrentController == null);
        AssertFloat("_GlobalBrightness", 0);
        Assert.Equal(100f, Sky.PelorFog.FogStart);
    }

    [Fact]
    public void Of_several_fog_takeovers_the_latest_counts_until_all_have_ended()
    {
        // Adding the component already enables it, so it is disabled, given its fog end and
        // enabled again; the takeover then begins with the intended value.
        PelorFogController Begin(float end)
        {
            var takeover = new SceneObject("Gate").AddComponent<PelorFogController>();
            takeover.Enabled = false;
            takeover.m_FogEnd = end;
            takeover.Enabled = true;
            return takeover;
        }
        var (first, second, third) = (Begin(10), Begin(20), Begin(30));
        // Ending one in the middle changes nothing, as the third is the latest. When that goes,
        // the first counts again, not the ended second. Sky stays disabled until the last takeover
        // has ended.
        second.Enabled = false;
        Assert.Equal((30f, false), (Sky.PelorFog!.FogEnd, Sky.Enabled));
        StageObject.DestroyNow(third.Owner);
        Assert.Equal((10f, false), (Sky.PelorFog.FogEnd, Sky.Enabled));
        first.Enabled = false;
        Assert.Equal((200f, true), (Sky.PelorFog.FogEnd, Sky.Enabled));
    }

    [Fact]
    public void An_area_that_is_hidden_lets_go_and_takes_hold_again_when_shown()
    {
        SceneObject cave = Get<ESystemAreaController>("Cave").Owner;
        Eye.Position = new(50, 0, 0);
        Seconds(0.6f);
        cave.SetActive(false);
        // Hiding the area drops its brightness within one frame, without the fade used when
        // walking out; showing it again fades in as usual.
        Frames(1);
        AssertFloat("_GlobalBrightness", 0);
        cave.SetActive(true);
        Seconds(0.6f);
        AssertFloat("_GlobalBrightness", -0.5f);
    }
}
