using Stage;
using Stage.Scenes;
using StageAudio;
using VQ.Manager;

namespace Client.Tests;

public sealed class EmitterTests : SoundTest
{
    private static VQ_StaticSoundManager Ambience => VQ_StaticSoundManager.GetInstance();

    private static T Emitter<T>(string path, SoundType kind)
        where T : SoundEventEmitter, new()
    {
        T emitter = new SceneObject("emitter").AddComponent<T>();
        emitter.Event = path;
        emitter.SoundType = kind;
        emitter.AllowFadeout = false;
        emitter.OverrideMaxDistance = 10f;
        return emitter;
    }

    [Theory]
    [InlineData(10f, 0f, true)]
    [InlineData(10.01f, 0f, false)]
    [InlineData(10f, 50f, true)]
    public void A_scene_emitter_plays_while_the_hero_is_within_reach_on_the_ground(float x, float y, bool plays)
    {
        var emitter = Emitter<VQ_StaticEventEmitter>("event:/Test/Hum", SoundType.SFX);
        SceneNode hero = At(0, 0, 0, "hero");
        Ambience.SetHero(hero.Owner);
        Frames(1);
        Assert.True(emitter.IsPlaying());
        hero.Position = new(x, y, 0);
        Assert.Equal(plays, Listen().Peak > 0f);
    }

    [Fact]
    public void The_time_of_day_reaches_emitters_that_start_later_and_a_new_scene_ends_them()
    {
        Emitter<VQ_StaticEventEmitter>("event:/Test/Hum", SoundType.SFX);
        Ambience.SetDayLight("Speed", DayLihghtType.Evening);
        Ambience.SetHero(At(0, 0, 0, "hero").Owner);
        Assert.Equal(220, Listen().Frequency, 1.0);
        Sounds.SFXToggle = false;
        AssertPeak(0);
        Sounds.SFXToggle = true;
        Assert.NotEqual(0, Listen().Peak);
        SceneManager.LoadScene("Empty");
        Frames(2);
        AssertPeak(0);
        Assert.Equal(0, Runtime.InstanceCount);
    }

    [Fact]
    public void An_emitter_obeys_its_trigger_and_only_its_own_kinds_volume()
    {
        Sounds.CheckLoadBank("Beep");
        var emitter = Emitter<SoundEventEmitter>("event:/Test/Ping", SoundType.BGM);
        Sounds.BGMToggle = false;
        emitter.Play();
        Sounds.BGMToggle = true;
        Assert.False(emitter.IsPlaying());

        emitter.PlayEvent = EmitterGameEvent.ObjectStart;
        emitter.StopEvent = EmitterGameEvent.ObjectDisable;
        emitter.TriggerOnce = true;
        emitter.Node.Position = new(0, 0, 5.5f);
        emitter.OverrideAttenuation = true;
        AssertPeak(0.125);
        Sounds.BGMVolume = 0.5f;
        Sounds.SFXVolume = 0f;
        AssertPeak(0.0625);
        emitter.Enabled = false;
        emitter.Play();
        AssertPeak(0);
    }

    [Theory]
    [InlineData("Player", true)]
    [InlineData("Monster", false)]
    public void An_emitter_plays_while_a_collider_with_its_tag_is_in_its_trigger(string tag, bool plays)
    {
        var emitter = Emitter<VQ_StaticEventEmitter>("event:/Test/Hum", SoundType.SFX);
        emitter.PlayEvent = EmitterGameEvent.TriggerEnter;
        emitter.StopEvent = EmitterGameEvent.TriggerExit;
        emitter.CollisionTag = "Player";
        emitter.Owner.AddComponent<BoxCollider>().IsTrigger = true;
        SceneNode walker = At(5, 0, 0);
        walker.Tag = tag;
        walker.Owner.AddComponent<SphereCollider>();
        walker.Owner.AddComponent<RigidBody>().IsKinematic = true;
        AssertPeak(0);
        walker.Position = Vector3.Zero;
        Assert.Equal(plays, Listen().Peak > 0f);
        walker.Position = new(5, 0, 0);
        Frames(1);
        AssertPeak(0);
    }

    [Fact]
    public void An_emitter_outlasts_another_of_the_same_name()
    {
        var emitter = Emitter<VQ_StaticEventEmitter>("event:/Test/Hum", SoundType.SFX);
        StageObject.DestroyNow(Emitter<VQ_StaticEventEmitter>("event:/Test/Hum", SoundType.SFX).Owner);
        Ambience.SetHero(At(0, 0, 0, "hero").Owner);
        Frames(1);
        Assert.True(emitter.IsPlaying());
    }

    [Fact]
    public void The_emitters_of_a_scene_play_again_after_it_is_reloaded()
    {
        for (int visit = 0; visit < 3; visit++)
        {
            SceneManager.LoadScene("River");
            Frames(25);
            Assert.Equal(0, Runtime.InstanceCount);
            Ambience.SetHero(At(0, 0, 0, "hero").Owner);
            Assert.NotEqual(0, Listen().Peak);
            Assert.Equal(1, Runtime.InstanceCount);
        }
    }

    [Fact]
    public void The_emitters_of_the_next_scene_know_the_time_of_day()
    {
        Ambience.SetDayLight("Speed", DayLihghtType.Evening);
        SceneManager.LoadScene("River");
        Frames(2);
        Ambience.SetHero(At(0, 0, 0, "hero").Owner);
        Assert.Equal(220, Listen().Frequency, 1.0);
    }
}
