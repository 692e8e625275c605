/*
 * Checks how weathers come, go, overlap and are cut short, using the scene and helpers of the base
 * class. Most tests start a weather through the driver with Begin or a timed fade; Hold instead
 * sets an exact intensity on the sky, for comparing numbers. Up to the threshold only the sky
 * changes, and from there the effects grow with (intensity - threshold) / (1 - threshold). Changes
 * need frames to show, so a check normally follows Frames, Seconds or Loudness, which itself runs
 * two frames.
 */
using Stage;
using Stage.Scenes;
using VQ.Manager;

namespace Client.Tests;

public sealed class WeatherTests : EnvironmentTest
{
    /// <summary>
    /// A fade of length 0 puts the weather at full strength without steps between; 0.2 is the
    /// threshold for the effects.
    /// </summary>
    private static void Begin(int weather) => Driver.StartWeatherFade(weather, 0, 0.2f, true);

    /// <summary>
    /// Goes past the driver's fades, so the intensity stays where the test puts it. The threshold
    /// is set first, so that the update already works with it.
    /// </summary>
    private void Hold(int weather, float intensity, float threshold = 0.2f)
    {
        Sky.SetWeatherEffectFadePer(threshold);
        Sky.UpdateWeather((ESystem.EWeatherType)weather, intensity);
        Frames(2);
    }

    [Fact]
    public void Rain_closes_the_sky_first_and_brings_its_effects_from_the_threshold_on()
    {
        // Half of the threshold gives half of the sky's change: 0.1 / 0.2 = 0.5. The rain itself
        // has not begun, so there are no drops and no sound.
        Hold(Rain, 0.1f);
        AssertFloat("_GlobalSkyChange", 0.5f);
        AssertFloat("_GlobalBrightness", -0.4f);
        Assert.Equal(
            (true, false),
            (Shader.IsKeywordEnabled("WEATHER_SKY_ON"), Shader.IsKeywordEnabled("WEATHER_RAIN_ON"))
        );
        Assert.Equal((0, false), (Particles("Raindrops").MaxParticles, Plays("Rain")));

        // Now the effects stand at (0.6 - 0.2) / 0.8 = 0.5. That gives 50 of 100 drops, half their
        // greatest size, and Flies shrunk from 0.7 to 0.35.
        Hold(Rain, 0.6f);
        Assert.True(Shader.IsKeywordEnabled("WEATHER_RAIN_ON") && IsActive("Raindrops"));
        Assert.False(Get<Renderer>("Rainbow").Enabled || Sky.LensFlare1!.Enabled);
        Assert.Equal(50, Particles("Raindrops").MaxParticles);
        Assert.Equal(0.5f, Particles("Raindrops").Size.Max, 1e-4f);
        Assert.Equal(0.35f, Particles("Flies").Size.Max, 1e-4f);
        Assert.Equal(0.7f, Sun.ShadowStrength, 1e-4f);
        AssertFloat("_GlobalWet", 0.5f);
        AssertGlobal("_RainPercent", 7.0711f, 4.714f, -2.1213f, -2.357f);
        AssertGlobal("_RainPercentColor", -25, 1.805f);
        Assert.IsType<TextureArray>(Shader.GetGlobalTexture("_RainNormalTexArray"));

        // These values are compared at a set time on the scene's clock, just past one second, and
        // not after a number of frames.
        StepUntil(() => Time.SinceSceneLoad > 1.01f);
        AssertGlobal("_RainUVW", 8, 0, 16);
        AssertGlobal("_RainUVAdd", -0.125f, 0.1875f, -0.125f, 0.0625f);
    }

    /// <summary>
    /// With threshold 0.2, intensity 0.4 gives an effect of 0.2 / 0.8 = 0.25, and the last
    /// component is a quarter of its full value: 0.722 of 2.888. The first component is already at
    /// its full 6.6667 by then. Threshold 1 leaves no range to divide by, yet must give the full
    /// effect at intensity 1 and none at 0.5.
    /// </summary>
    [Theory]
    [InlineData(0.1f, 0.2f, 0f, 0f)]
    [InlineData(0.4f, 0.2f, 6.6667f, 0.722f)]
    [InlineData(1f, 0.2f, 6.6667f, 2.888f)]
    [InlineData(1f, 1f, 6.6667f, 2.888f)]
    [InlineData(0.5f, 1f, 0f, 0f)]
    public void Snow_spreads_as_it_grows_above_the_threshold(float intensity, float threshold, float up, float bright)
    {
        Hold(Snow, intensity, threshold);
        AssertGlobal("_GlobalSnowRange", up, up > 0 ? -20 : 0, -up / 2, bright);
        // Number and size of the flakes grow together: at an effect of 0.25 there are 25 of 100,
        // each of size 0.25.
        Assert.Equal(Particles("Flakes").MaxParticles / 100f, Particles("Flakes").Size.Constant, 1e-2f);
    }

    [Fact]
    public void A_timed_fade_out_ends_in_clear_weather_with_everything_as_it_was()
    {
        // The 0.1 s beyond the fade's length makes sure that it has ended before the fade-out
        // starts.
        Driver.StartWeatherFade(Rain, 10, 0.2f, true);
        Seconds(10.1f);
        Assert.True(Plays("Rain"));
        int calls = 0;

        Driver.StartWeatherFade(Rain, 10, 0.2f, false, () => calls++);
        // The callback must wait for the end of the fade: it has not run at 9.9 s and has run
        // exactly once at 10.1 s.
        Seconds(9.9f);
        Assert.Equal(0, calls);
        Seconds(0.2f);

        Assert.Equal(1, calls);
        Assert.False(Shader.IsKeywordEnabled("WEATHER_RAIN_ON"));
        Assert.True(Sky.LensFlare1!.Enabled);
        AssertAllIsRestored();
    }

    /// <summary>
    /// Unlike a timed fade-out, one of length 0 leaves the type at Snow although its strength and
    /// sound are gone. Starting snow again is then no change of type, and it must still bring back
    /// the sky and the wind.
    /// </summary>
    [Fact]
    public void A_weather_that_was_cut_off_keeps_its_type_and_can_come_again()
    {
        Begin(Snow);
        Frames(2);
        Driver.StartWeatherFade(Snow, 0, 0.2f, false);
        Frames(2);
        Assert.Equal((ESystem.EWeatherType.Snow, 0f, 0d), (Sky.EWType, Sky.GlobalSnow, Loudness()));

        Begin(Snow);
        Frames(2);
        Assert.True(Shader.IsKeywordEnabled("WEATHER_SKY_ON") && Plays("Wind"));
    }

    [Fact]
    public void A_direct_change_ends_the_old_sound_unless_the_new_weather_has_none()
    {
        Begin(Rain);
        Frames(2);
        Begin(Snow);
        Frames(2);
        // The Rainbow is visible again because snow, unlike rain, does not hide it.
        Assert.Equal((false, true, true), (Plays("Rain"), Plays("Wind"), Get<Renderer>("Rainbow").Enabled));
        // The scene names no sound for dust, so the wind of the snow plays on. It ends only with
        // the next change, to heat.
        Begin(Dust);
        Frames(2);
        Assert.True(Plays("Wind"));
        Begin(Heat);
        Frames(2);
        Assert.False(Plays("Wind"));
        AssertFloat("_GlobalSkyChange", 0);
    }

    [Fact]
    public void The_night_keeps_its_light_and_its_hidden_objects_when_a_weather_ends()
    {
        // Full night is set before the rain, and both of them hide the Rainbow, shrink the Flies
        // and put out the flare. Ending the rain may undo only its own share.
        Driver.StartDay2NightFade(0, 0, 1);
        Begin(Rain);
        Frames(2);
        Begin(Clear);
        Frames(2);
        Assert.Equal(
            (Color.Blue, false, 0f),
            (Sun.Color, Get<Renderer>("Rainbow").Enabled, Particles("Flies").Size.Max)
        );
        Assert.False(Sky.LensFlare1!.Enabled);
    }

    [Fact]
    public void Snow_does_not_follow_a_kept_camera_into_the_next_scene()
    {
        StageObject.KeepAcrossScenes(Eye.Owner);
        Begin(Snow);
        Frames(2);
        // The scene text gives the eye no children, so these three come from the running
        // environment. The eye outlives its scene, so they would go along with it unless they were
        // removed.
        Assert.Equal(3, Eye.ChildCount);
        SceneManager.LoadScene("Boot");
        Frames(2);
        Assert.Equal(0, Eye.ChildCount);
    }

    [Fact]
    public void A_weather_darkens_the_scene_less_as_night_falls()
    {
        // At night 0.75 the full rain darkens by only 0.2, which is less than the 0.4 that half a
        // change of the sky takes by day.
        Driver.StartDay2NightFade(0, 0, 0.75f);
        Hold(Rain, 1);
        AssertFloat("_GlobalBrightness", -0.2f);
    }

    [Fact]
    public void Neither_night_nor_rain_brings_back_what_the_other_made_vanish()
    {
        // First the rain has shrunk the Flies to 0 while night is only half way; then night is
        // full while the rain is at effect 0.5, which alone would leave 0.35. In both cases the
        // stronger one must win.
        Hold(Rain, 1);
        Driver.StartDay2NightFade(0, 0, 0.5f);
        Frames(1);
        Assert.Equal(0f, Particles("Flies").Size.Max);
        Driver.StartDay2NightFade(0, 0, 1);
        Hold(Rain, 0.6f);
        Assert.Equal(0f, Particles("Flies").Size.Max);
    }

    [Fact]
    public void The_weather_s_sound_ends_with_the_environment()
    {
        Hold(Snow, 1);
        Assert.True(Plays("Wind"));
        // The sky's object is destroyed while the wind loops, so nothing is left to fade the
        // weather out; the loop must end all the same.
        StageObject.DestroyNow(Sky.Owner);
        Seconds(0.3f);
        Assert.Equal(0, Loudness());
    }

    [Theory]
    [InlineData(Rain, "WEATHER_RAIN_ON", "Raindrops", "Rain")]
    [InlineData(Snow, "WEATHER_SNOW_ON", "Flakes", "Wind")]
    public void A_weather_stays_out_of_a_fog_takeover_and_returns_after_it(
        int weather,
        string keyword,
        string rig,
        string sound
    )
    {
        (bool, bool, bool) Shown() => (Shader.IsKeywordEnabled(keyword), IsActive(rig), Plays(sound));
        Begin(weather);
        Frames(2);
        Vector4 color = Shader.GetGlobalVector("_GlobalSceneColor");
        Get<PelorFogController>("Takeover").Enabled = true;
        // Half a second is longer than the 0.1 s that the rain's sound takes to fade out.
        Seconds(0.5f);
        Assert.Equal((false, false, false), Shown());
        AssertGlobal("_GlobalSceneColor", 1, 1, 1, 1);
        AssertGlobal("_GlobalFogParams", -2, 0, 2000);

        Get<PelorFogController>("Takeover").Enabled = false;
        // The scene's colour must be back at once, before another frame runs; keyword, particles
        // and sound are given two frames.
        AssertGlobal("_GlobalSceneColor", color.X, color.Y, color.Z, color.W);
        Frames(2);
        Assert.Equal((true, true, true), Shown());
        Assert.Equal(100, Particles(rig).MaxParticles);
        AssertGlobal("_GlobalFogParams", -0.02f, 0, 2);
    }

    /// <summary>
    /// Half of the way in gives 0.5, and half of the way out from there gives 0.25. A fade-out that
    /// started from full strength would give 0.5 instead. Sky.GlobalWet follows the fade itself:
    /// the part above the threshold would be only 0.05 / 0.8 = 0.0625.
    /// </summary>
    [Fact]
    public void A_weather_that_ends_before_it_has_fully_come_goes_on_from_there()
    {
        Driver.StartWeatherFade(Rain, 1, 0.2f, true);
        Driver.StartFogFade(1, true);
        Seconds(0.5f);
        Driver.StartWeatherFade(Rain, 1, 0.2f, false);
        Driver.StartFogFade(1, false);
        Seconds(0.5f);
        Assert.Equal(0.25f, Sky.GlobalWet, 1e-3f);
        Assert.Equal(0.25f, Sky.FogWeatherFadePercentage, 1e-3f);
    }

    [Fact]
    public void Indoors_the_box_s_own_effects_and_volume_replace_the_weather_s()
    {
        // Thunder would disturb the peaks that are compared below, so its sound is taken away
        // before the rain begins.
        Sky.FlashAuidoName = "";
        Begin(Rain);
        Seconds(0.3f);
        double outdoors = Loudness();
        Eye.Position = new(-50, 0, 0);
        // Every ratio is taken against rain outdoors. Snow can be measured against it too, since
        // both events play the same hiss.
        Assert.Equal(0.5, Loudness() / outdoors, 0.02);
        Assert.Equal((false, true), (IsActive("Raindrops"), IsActive("Eaves")));

        Begin(Snow);
        Seconds(0.3f);
        Assert.Equal(0.25, Loudness() / outdoors, 0.02);
        // Eaves belong to the box's rain roots only, so they go when snow replaces the rain.
        Assert.Equal((false, false), (IsActive("Flakes"), IsActive("Eaves")));

        Eye.Position = new(-40, 0, 0);
        Assert.Equal(1, Loudness() / outdoors, 0.02);
        Assert.True(IsActive("Flakes"));

        Eye.Position = new(-50, 0, 0);
        Assert.Equal(0.25, Loudness() / outdoors, 0.02);
        // Switching the box off with the eye still inside must have the same result as walking out
        // of it.
        Get<WeatherInnerTrigger>("Hut").Enabled = false;
        Assert.Equal(1, Loudness() / outdoors, 0.02);
        Assert.True(IsActive("Flakes"));

        Get<WeatherInnerTrigger>("Hut").Enabled = true;
        VQ_SoundManager.Instance.SFXVolume = 0.5f;
        // The box's volume and the player's setting multiply: 0.25 * 0.5 = 0.125.
        Assert.Equal(0.125, Loudness() / outdoors, 0.02);
    }

    [Fact]
    public void No_rain_shows_on_the_way_from_one_roof_under_the_next()
    {
        // The barn reaches from x = -65 to -55, where the Hut's box begins, so the eye passes from
        // one box straight into the other.
        var barn = new SceneObject("Barn").AddComponent<WeatherInnerTrigger>();
        (barn.m_Esystem, barn.m_Center, barn.m_Size) = (Sky, new(-60, 0, 0), new(10, 10, 10));
        barn.Init();
        Begin(Rain);
        Eye.Position = new(-60, 0, 0);
        Frames(2);
        Eye.Position = new(-50, 0, 0);
        // A single frame, because rain that showed only briefly between the boxes could be gone
        // after a second one.
        Frames(1);
        Assert.False(IsActive("Raindrops"));
    }

    [Fact]
    public void Rain_that_began_while_effects_were_off_is_heard_when_they_are_on()
    {
        VQ_SoundManager.Instance.SFXToggle = false;
        Begin(Rain);
        Assert.Equal(0, Loudness());
        // The weather is not started again here: the rain already under way must become audible by
        // itself.
        VQ_SoundManager.Instance.SFXToggle = true;
        Assert.NotEqual(0, Loudness());
    }

    [Fact]
    public void Leaving_a_box_before_the_rain_has_begun_starts_no_sound()
    {
        // After 0.1 s of a 10 s fade the intensity is about 0.01, far below the threshold of 0.9,
        // so walking out must not start the rain's sound.
        Driver.StartWeatherFade(Rain, 10, 0.9f, true);
        Eye.Position = new(-50, 0, 0);
        Seconds(0.1f);
        Eye.Position = new(-40, 0, 0);
        Assert.Equal(0, Loudness());
    }

    [Fact]
    public void Lightning_flickers_before_its_thunder_and_leaves_no_brightness_when_cut_short()
    {
        Driver.StartFlashing();
        // The flash is still to come at 0.9 s, and at 1.2 s it is lit but silent. The wait for the
        // thunder has no fixed length.
        Seconds(0.9f);
        AssertFloat("_GlobalBrightness", 0);
        Seconds(0.3f);
        Assert.True(Shader.GetGlobalFloat("_GlobalCharacterBrightness") > 0);
        Assert.Equal(0, Loudness());
        StepUntil(() => Loudness() > 0, "the thunder");
        Frames(1);
        AssertFloat("_GlobalBrightness", 0);

        Driver.StartFlashing();
        Seconds(1.2f);
        // Switches the sky's object off in the middle of a flash, so the flash cannot run to its
        // own end.
        Sky.Owner.SetActive(false);
        Sky.Owner.SetActive(true);
        Frames(2);
        AssertFloat("_GlobalBrightness", 0);
    }

    [Fact]
    public void Random_changes_cut_short_give_no_NaN_and_leave_nothing_behind()
    {
        // The seed makes a failing run repeatable. The scene is not rebuilt between seeds, so
        // whatever one run leaves behind is carried into the next.
        for (int seed = 0; seed < 150; seed++)
        {
            Random random = new(seed);
            for (int step = random.Next(1, 40); step > 0; step--)
            {
                ChangeSomething(random);
                // Gives 0 to 10 frames, and 0 in four cases out of nine, so changes often follow
                // each other with no frame between them.
                for (int frames = random.Next(3) * random.Next(6); frames > 0; frames--)
                {
                    Frames(1);
                    AssertGlobalsAreFinite();
                }
            }
            // Ends the takeover, the interruption and the night first, as AssertAllIsRestored
            // expects day and a weather that is free to act.
            Get<PelorFogController>("Takeover").Enabled = false;
            Driver.InterruptByUIMode(false);
            Driver.StartDay2NightFade(0, 0, 0);
            if (random.Next(2) == 0)
                Begin(Clear);
            else
                Driver.StartWeatherFade((int)Sky.EWType, 0.1f, 0.2f, false);
            // Ten frames are 0.2 s, enough for the fade of 0.1 s to end.
            Frames(10);
            AssertAllIsRestored();
        }
    }

    /// <summary>Property ids count up from 1, so this covers every name that has been used.</summary>
    private static void AssertGlobalsAreFinite()
    {
        for (int id = 1; Shader.IdToProperty(id) != ""; id++)
        {
            // One NaN or infinite component makes the whole sum NaN or infinite, so a single test
            // covers all four.
            Vector4 value = Shader.GetGlobalVector(id);
            Assert.True(float.IsFinite(value.X + value.Y + value.Z + value.W), Shader.IdToProperty(id));
        }
    }

    private void ChangeSomething(Random random)
    {
        float Pick(params float[] values) => values[random.Next(values.Length)];
        float seconds = Pick(0, 0, 0.01f, 0.1f, 0.3f, 5);
        bool on = random.Next(3) > 0;
        Action weather = () => Driver.StartWeatherFade(random.Next(5), seconds, Pick(0, 0.2f, 0.9f, 1), on);
        // Weather stands three times in the list to be drawn more often, 3 times in 14. Length and
        // direction are drawn before the choice, but the picks inside a lambda only when it runs.
        // The eye's places are in the Hut, in the open and in the Cave.
        Action[] changes =
        [
            weather,
            weather,
            weather,
            () => Driver.StartTimeSystemFade(seconds, Pick(0, 0.1f), on),
            () => Driver.StartDay2NightFade(seconds, Pick(0, 0.1f), Pick(0, 0.5f, 1)),
            () => Driver.StartFogFade(seconds, on, Pick(0, 0.05f)),
            () => Driver.StartForceChangeFog(10, 10, Color.Red, on, seconds),
            () => Driver.StartMainLightFade(seconds, on, Color.Black, Pick(0, 3)),
            () => Driver.InterruptByUIMode(!on),
            () => Driver.EnableFog(on),
            () => Get<Light>("Fill").Intensity = Pick(0, 1),
            () => Get<PelorFogController>("Takeover").Enabled = !on,
            () => Get<ESystemAreaController>("Cave").m_FadeTime = seconds,
            () => Eye.Position = new(Pick(-50, 0, 50), 2, 0),
        ];
        Driver.m_UpdateIntervalTime = 0;
        changes[random.Next(changes.Length)]();
    }
}
