using System.Diagnostics;
using Stage;

namespace Stage.Tests;

/// <summary>With a window and in real time, the sound device mixes. These tests run where there may be none.</summary>
public sealed class NoDeviceTests() : HostTest(step: null, size: (320, 180))
{
    [Fact]
    public void A_clip_ends_in_time_even_without_a_sound_device()
    {
        AudioSource source = new SceneObject("source").AddComponent<AudioSource>();
        Stopwatch time = Stopwatch.StartNew();
        source.PlayOneShot(AudioClip.Create("silence", 24_000, 1, 48_000));
        RunUntil(() => !source.IsPlaying, "the clip's end");
        Assert.True(time.Elapsed.TotalSeconds > 0.4);
    }
}
