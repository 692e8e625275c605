/*
 * Plays a visitor who sets hour and weather through the sky panel, then checks the result in the
 * sky system, the street lamp, the sound and the chat. Both tests enter the town first, because
 * the panel is opened from there.
 */
using Stage;

namespace Scripts.Tests;

public sealed class SampleSkyTests : SampleTest
{
    private static ESystem Sky => ESystemDriver.Instance!.m_ESystem!;

    [Fact]
    public void The_panel_sets_hour_and_weather_at_once_and_fades_them_while_time_passes()
    {
        EnterTown();
        Light lamp = SceneObject.Find("Lamp/Glow")!.GetComponent<Light>()!;
        Assert.Equal(0f, lamp.Intensity);

        Do("click SafeArea/Sky", "click Hours/Night", "click Weathers/Snow", "click Weathers/Rain");
        Frames(2);
        Assert.Equal((1f, 1f, Sky.FogRainEnd), (Sky.D2NPercentage, Sky.GlobalWet, Sky.CurFogEnd));
        Assert.Equal(23f / 24f, Sky.Timer, 1e-3f);
        Assert.True(lamp.Intensity > 0f && VQ.Manager.VQ_SoundManager.Instance.CheckEventIsPlaying("Rain"));

        Do("click Hours/Passing", "click Weathers/Snow", "click Weathers/Dust");
        // Three clicks last only a few frames, so the wetness has begun to fall from 1 but is not
        // yet gone.
        Assert.InRange(Sky.GlobalWet, 0.5f, 0.999f);
        StepUntil(() => Sky.DustIntensity == 1f, "the dust");
        Assert.Equal((0f, Sky.FogDustEnd), (Sky.GlobalWet, Sky.CurFogEnd));
        // From 23/24, about 0.958, the timer has gone round to the start of its range.
        Assert.InRange(Sky.Timer, 0f, 0.1f);

        Vector3 place = PlaceOf(Hero);
        // This touch may only close the panel; ten frames would show a hero who took it as an
        // order to walk.
        Do("click 300,200");
        Frames(10);
        Assert.Equal((false, place), (IsThere("SkyView"), PlaceOf(Hero)));
    }

    [Fact]
    public void The_townsfolk_speak_of_the_weather_that_one_sees()
    {
        EnterTown();
        Do("click SafeArea/Sky", "click Hours/Night", "click Weathers/Rain", "key Escape");
        StepUntil(
            () =>
            {
                // Town time moves only through this call, so each poll lets the townsfolk live a
                // little further.
                Site.Game.Town.Live();
                return TextOf("Chat/Lines").Contains("This rain");
            },
            "a word on the rain"
        );
    }
}
