/*
 * Checks the skill commands that alter what the local player sees: screen effects, camera moves,
 * shakes, lights, weather and bent grass. The constructor defines one post-processing action for
 * each type from 0 to 7 with shared settings, plus a few named actions for the other commands.
 * Tests flag the player in Lua before playing an action, because the flags decide whether a
 * command acts at all. They then step the clock and read the result from the camera, the shader
 * globals or the script notices.
 */
using OrxPostProcess;
using SkillEditor;
using Stage;

namespace Client.Tests;

/// <summary>The commands for the camera, the screen and the environment, which concern only the local player.</summary>
public sealed class ScreenCommandTests()
    : CommandTest([
        .. Enumerable
            .Range(0, 8)
            .Select(type =>
                Action(
                    $"Screen{type}",
                    $$"""
                    { "CommandType": "PostProcessing", "PostProcessType": {{type}}, "DurationTime": 1, "PostProcessEnterTime": 0.5, "PostProcessEndTime": 0.25,
                      "PostProcessPower": 0.4, "PostProcessParam": 0.3, "PostProcessRange": 0.8, "PostProcessColor": [1, 1, 1, 1], "PostProcessIsOpen": true,
                      "PostProcessTextureName": "DissolveNoise", "PostProcessTextureName2": "FrostFlower_Texture", "PostProcessPosition": [0.25, 0.5],
                      "PostProcessLoop": true, "PostProcessColume": 2, "PostProcessRow": 2, "PostProcessIndexArray": [0, 1], "PostProcessTimeArray": [1, 1] }
                    """
                )
            ),
        Action(
            "Bare",
            """{ "CommandType": "PostProcessing", "PostProcessType": "DecalFade", "SkillActionName": "Bare" }"""
        ),
        Action(
            "Pan",
            """
            { "CommandType": "CameraTranslate", "Trigger": true, "DurationTime": 0.15, "CameraTranslateDuration": [0.06, 9], "CameraTranslateType": ["BaseOnRole", "BaseOnCamera"],
              "CameraTranslateDistance": [4], "CameraTranslateAngleX": [5, 5], "CameraTranslateAngleY": [20], "CameraTranslateFov": [50], "CameraTranslateCastTime": [3],
              "CameraTranslateCanRotateX": [true], "CameraTranslateDistanceType": [1], "CameraTranslateLockY": true, "CameraTranslateRecover": 1 }
            """
        ),
        Action(
            "Quake",
            """{ "CommandType": "Shake", "DurationTime": 0.1, "HitShakeCameraType": "ShakeByTime", "HitShakeCameraShakeTime": 5, "HitShakeCameraDurationTime": 50, "HitShakeCameraYRange": 1 }"""
        ),
        Action("Thunder", """{ "CommandType": "Weather" }"""),
        Action("Calm", """{ "CommandType": "Weather", "WeatherType": 1 }"""),
        Action("Torch", """{ "CommandType": "PointLight", "DurationTime": 1, "PointLightRadius": 7 }"""),
        Action(
            "Dusk",
            """{ "CommandType": "PointLight", "PointLightType": "MAINLIGHT", "DurationTime": 1, "PointLightColor": [1, 0, 0] }"""
        ),
        Action(
            "Gust",
            """{ "CommandType": "GrassFlow", "Trigger": true, "DurationTime": 1, "HitShakeCameraCount": 4, "GrassFlowOffset": [2, 1, 3] }"""
        ),
    ])
{
    // The trailing space separates this statement from the script appended to it. It must stay a
    // constant, since attribute arguments are built from it.
    private const string Main = "p.IsMainPlayer = true ";

    [Fact]
    public void A_blur_fades_in_holds_and_fades_out()
    {
        Begin(Main + "play 'Screen2'");
        // The waits add up to 0.24, 0.6 and 0.88 s of a 1 s effect. Fading in over 0.5 s gives 0.4
        // * 0.24 / 0.5 = 0.192; fading out over the last 0.25 s gives 0.4 * 0.12 / 0.25, the same
        // value. The last wait passes 1 s, when the effect must be gone.
        foreach (var (wait, strength) in new[] { (0.24, 0.192f), (0.36, 0.4f), (0.28, 0.192f) })
        {
            Seconds(wait);
            Assert.Equal(strength, Assert.IsType<RadialBlur3>(Assert.Single(ScreenEffects)).Strength, 0.001f);
        }
        Seconds(0.14);
        Assert.Empty(ScreenEffects);
    }

    // Type 2 has its own test above, and type 5 is expected to show nothing even for the main
    // player.
    [Theory]
    [InlineData(0, "LensDistortionBlur3")]
    [InlineData(1, "Sequence3")]
    [InlineData(3, "DirectionalBlur3")]
    [InlineData(4, "DecalFade3")]
    [InlineData(5, "")]
    [InlineData(6, "ScreenFlow3")]
    [InlineData(7, "ScreenFlowSimple3")]
    public void Each_screen_effect_shows_for_the_main_player_only_and_goes_after_a_break(int type, string effect)
    {
        // The main-player flag isn't set yet, so this first play must leave the screen untouched;
        // the same action is then played again with the flag.
        Begin($"play 'Screen{type}'");
        Seconds(0.3);
        Assert.Empty(ScreenEffects);
        Lua.DoString(Main + $"play 'Screen{type}'");
        Seconds(0.3);
        Assert.Equal(effect, string.Concat(ScreenEffects.Select(one => one.GetType().Name)));
        Lua.DoString("p:Break()");
        // Other types get no time at all, so the break itself must remove them.
        Seconds(type == 4 ? 0.8 : 0); // The decal runs out by itself.
        Assert.Empty(ScreenEffects);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_decal_without_a_texture_is_logged()
    {
        Begin(Main + "play 'Bare'");
        // Comparing the whole list also rules out a second error. The action's name at the end
        // comes from SkillActionName.
        Assert.Equal(["SetDecalFade 引用贴图是空!!!   Bare"], Errors);
    }

    [Fact]
    public void Camera_segments_wait_for_the_trigger_and_follow_the_time_scale()
    {
        Begin(
            Main
                + "p.Node.EulerAngles = Vector3.New(0, 270, 0) listen 'CameraTranslate CameraTranslateOver' attack('Pan', 2)"
        );
        // Three frames without a notice show that the command holds still until it is triggered.
        Assert.Equal("| | |", Notices(3));
        Lua.DoString("p:SetProcessTrigger(Vector3.Zero)");
        // Scale 2 halves the times: the cast time 3 becomes 1.5 and the recovery 1 becomes 0.5.
        // The first angle is the role's yaw plus 5, and 275 is written as -85. The second segment
        // starts two frames later, takes 0 or false where its lists have no second entry, and is
        // cut short by the command's own 0.15 s, halved, long before its 9 s.
        Assert.Equal(
            "| CameraTranslate 4 true -85 false 20 50 1.5 false true false 1 | | CameraTranslate 0 false -5 false 0 0 0 false true false 0 | | CameraTranslateOver false 0.5",
            Notices(5)
        );
    }

    [Fact]
    public void In_preview_mode_a_camera_command_moves_the_preview_s_camera_and_calls_no_script()
    {
        Begin(Main + "ActionProcess.PREVIEWMODE = true listen 'CameraTranslate CameraTranslateOver'");
        // The component has to be on the camera before the action starts. The command takes
        // control away from the player while it runs and must hand it back at the end, which the
        // two checks on isPlayerControl cover.
        var camera = Eye.Owner.AddComponent<CameraRotatPreview>();
        Lua.DoString("attack('Pan', 2) p:SetProcessTrigger(Vector3.Zero)");
        Assert.Equal("| |", Notices(2));
        Assert.False(camera.isPlayerControl);
        Assert.Equal("| | | | |", Notices(5));
        Assert.True(camera.isPlayerControl);
    }

    // The flag on the player and the quality setting must both allow the shake. It needs IsShake,
    // not the main-player flag.
    [Theory]
    [InlineData("p.IsShake = true", true)]
    [InlineData("", false)]
    [InlineData("p.IsShake = true QualityX.QualitySettingX.Instance:EnableSkillShake(false)", false)]
    public void A_shake_needs_the_player_and_the_settings_and_ends_with_its_command(string script, bool shakes)
    {
        Begin(script + " play 'Quake'");
        Assert.Equal(shakes, Eye.GetComponent<CameraShake>()!.IsShaking);
        // Just past the command's 0.1 s, when the shake has to stop with it.
        Seconds(0.12);
        Assert.False(Eye.GetComponent<CameraShake>()!.IsShaking);
    }

    [Fact]
    public void Lights_are_put_back_after_a_break()
    {
        Begin(Main + "attack('Torch', 2) play 'Dusk'");
        Frames(2);
        PLightSimulator torch = StageObject.FindOne<PLightSimulator>()!;
        // The keep time is the duration of 1 s halved by time scale 2. The radius comes from the
        // action, while the fade time and range scale aren't set there.
        Assert.Equal(
            (7f, 0.5f, 0.01f, new Vector3(0, 0.8f, 1)),
            (torch.m_LightRange, torch.m_KeepTime, torch.m_FadeTime, torch.m_RangeScale)
        );
        Assert.Equal(new Color(1, 0, 0, 1), Sun.Color);
        // The break comes well before either light's time is up, so only the break can restore the
        // sun's white and switch the point light keyword off.
        Lua.DoString("p:Break()");
        Frames(2);
        Assert.Equal(Color.White, Sun.Color);
        Assert.False(Shader.IsKeywordEnabled(PLightSimulator.POINT_LIGHT_KEYWORD));
    }

    // Thunder names no WeatherType and flashes, while type 1 doesn't. The result is read from a
    // global shader value that must have risen above 0 after 1.2 s.
    [Theory]
    [InlineData(Main + "play 'Thunder'", true)]
    [InlineData(Main + "play 'Calm'", false)]
    [InlineData("p.IsPreview = true play 'Thunder'", false)]
    public void Only_the_thunder_of_the_main_player_brings_lightning(string script, bool flashes)
    {
        Begin(script);
        Seconds(1.2);
        Assert.Equal(flashes, Shader.GetGlobalFloat("_GlobalCharacterBrightness") > 0);
    }

    // Two step lengths check that the number of gusts doesn't depend on the frame rate. At 0.05 s
    // the trigger comes a full second after the play, as long as the command lasts, so waiting
    // must not use up its time.
    [Theory]
    [InlineData(0.02f)]
    [InlineData(0.05f)]
    public void Gusts_bend_the_grass_in_front_of_the_character_once_triggered_also_the_second_time(float step)
    {
        Begin(Main + "p.Node.EulerAngles = Vector3.New(0, 90, 0)");
        Host.Clock.Step = step;
        List<GrassAnimArea> gusts = [];
        for (int frame = 0; frame < 160; frame++)
        {
            if (frame % 80 == 0)
                Lua.DoString("play 'Gust'");
            if (frame % 80 == 20)
                Player.SetProcessTrigger(Vector3.Zero);
            Frames(1);
            // Areas are gathered after each frame, so a gust that stayed listed for two frames
            // would be counted twice.
            gusts.AddRange(GrassInteraction.Instance!.GrassAnimAreas);
        }
        // Two plays with a count of 4 each make 8. Yaw 90 turns forward to the x axis, so the
        // offset's 2 ahead becomes x 2, and its last value, 3, is the radius.
        Assert.Equal(8, gusts.Count);
        Assert.All(gusts, gust => AssertAt(2, 0, 3, new(gust.pos.X, gust.pos.Y, gust.radius.Y)));
    }
}
