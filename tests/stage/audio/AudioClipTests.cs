/*
 * Checks clips from the packer's input to the mixed output of the host. The sound files are made
 * once per process with ffmpeg and packed, and the tests play them through an AudioSource and
 * examine what Recording hears. Other tests cover clips built from code, damaged files that the
 * packer must refuse, and the worker that decodes in real time. The frame arithmetic rests on an
 * output of 48,000 samples a second, which is 960 in a frame of 0.02 seconds.
 */
using Stage;

namespace Stage.Tests;

public sealed class AudioClipTests() : HostTest(Content)
{
    [PerProcess]
    private static readonly string Content = PackedContent.From(MakeClips);

    /// <summary>
    /// The files differ in rate, sample format and length, so that resampling and both ways of
    /// loading are covered. Where the expression has "|0", the second channel is silent, which
    /// makes swapped or mixed channels audible.
    /// </summary>
    private static void MakeClips(string source)
    {
        const string Tone = "-f lavfi -i aevalsrc=0.5*sin(2*PI*440*t)";
        FfmpegTool.Make(source + "/low.wav", Tone + ":s=22050:d=1 -c:a pcm_s24le");
        FfmpegTool.Make(source + "/float.wav", Tone + "|0:s=48000:d=4 -c:a pcm_f32le");
        FfmpegTool.Make(source + "/short.ogg", Tone + ":s=48000:d=1");
        FfmpegTool.Make(source + "/long.ogg", Tone + "|0:s=44100:d=4");
    }

    private static AudioSource Play(AudioClip? clip, bool loop = false)
    {
        AudioSource source = new SceneObject("source").AddComponent<AudioSource>();
        source.Clip = clip;
        source.Loop = loop;
        source.Play();
        return source;
    }

    [Theory]
    [InlineData("low", 1, false)]
    [InlineData("float", 4, true)]
    [InlineData("short", 1, false)]
    [InlineData("long", 4, true)]
    public void A_packed_clip_keeps_its_pitch_level_length_and_channels(string name, int seconds, bool isStereo)
    {
        Host.Clock.Step = 1001f / 48_000; // an odd number of samples in each frame
        AudioSource source = Play((AudioClip?)PackagedResources.Load(name, typeof(AudioClip)));
        Assert.Equal((seconds, seconds > 3), (source.Clip!.Length, source.Clip.IsStreamed));
        // The division rounds down to the last whole frame before the end. For one second that is
        // 47 frames or 47,047 samples, so the source is still playing. One more frame makes
        // 48,048, which passes the end.
        Recording heard = Recording.Of(Host, seconds * 48_000 / 1001);
        Assert.Equal(440, heard.Frequency, 0.5);
        Assert.Equal(0.5, heard.Peak, 0.04);
        // A 440 Hz sine of level 0.5 changes by at most about 0.029 from one sample to the next. A
        // larger jump would be a click, for instance where two frames or decoded blocks meet.
        Assert.InRange(heard.LargestJump, 0f, 0.04f);
        // The right channel of the stereo files is silent, while a mono file must be heard on both
        // sides.
        Assert.Equal(isStereo, Recording.PeakOf(heard.Right) < 0.01f);
        Assert.True(source.IsPlaying);
        Frames(1);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void A_source_falls_silent_when_it_is_disabled()
    {
        AudioSource source = Play(PackagedResources.Load<AudioClip>("float"));
        Assert.InRange(Recording.Of(Host, 5).Peak, 0.4f, 0.6f);
        source.Enabled = false;
        Frames(1);
        Assert.Equal(0f, Recording.Of(Host, 5).Peak);
    }

    [Fact]
    public void A_slow_frame_names_the_phase_that_loaded_a_clip_and_decoded_it()
    {
        List<string> reports = [];
        // With a threshold of 0, even a fast frame is reported, so the test does not depend on the
        // machine's speed.
        Host.SlowFrames = new(0, reports.Add);
        Probe
            .Awake("a")
            .On(
                "late",
                () =>
                {
                    Thread.Sleep(20); // so that this phase is the slowest
                    Play(PackagedResources.Load<AudioClip>("low"));
                }
            );
        Frames(1);
        string line = Assert.Single(
            reports.Single().Split('\n'),
            line => line.Contains(" ms late-frame hooks, of which ")
        );
        Assert.Contains(" ms AudioClip low", line);
        Assert.Contains(" ms sound low", line);
    }

    [Theory]
    [InlineData("wav")]
    [InlineData("ogg")]
    public void The_packer_refuses_a_file_that_was_cut(string kind)
    {
        string source = Path.Combine(Folder, "source");
        FfmpegTool.Make($"{source}/whole.{kind}", "-f lavfi -i anoisesrc=d=4:a=0.5");
        byte[] whole = File.ReadAllBytes($"{source}/whole.{kind}");
        File.WriteAllBytes($"{source}/cut.{kind}", whole[..(whole.Length * 3 / 4)]);
        var errors = Packer.ContentPacker.Pack([source], Path.Combine(Folder, "out"));
        // The intact file lies in the same folder and is packed too, so a single error also shows
        // that it was accepted.
        Assert.Equal($"cut.{kind}: The file of this sound ends too early.", Assert.Single(errors).ToString());
    }

    /// <summary>The decoder never returns from some files with a single damaged byte.</summary>
    [Fact]
    public void The_packer_refuses_an_ogg_file_with_a_damaged_byte()
    {
        string file = Path.Combine(Folder, "source", "noise.ogg");
        FfmpegTool.Make(file, "-f lavfi -i anoisesrc=d=1:a=0.5");
        byte[] bytes = File.ReadAllBytes(file);
        // The increment wraps from 255 to 0, so the byte changes whatever it was.
        bytes[^100]++;
        File.WriteAllBytes(file, bytes);
        var errors = Packer.ContentPacker.Pack([Path.Combine(Folder, "source")], Path.Combine(Folder, "out"));
        Assert.Contains("not an intact Ogg Vorbis file", Assert.Single(errors).ToString());
    }

    [Fact]
    public void In_real_time_a_worker_decodes_the_same_samples()
    {
        AudioSource source = Play((AudioClip?)PackagedResources.Load("float", typeof(AudioClip)));
        // 201 frames of 960 samples cover the 192,000 of the clip and a little more. Zeros are
        // dropped here and below, because a gap of silence cannot be told from a sample that is
        // zero.
        float[] expected = [.. Recording.Of(Host, 201).Left.Where(sample => sample != 0f)];
        // The clock has no fixed step at the moment of Play, so the clip starts as it does in real
        // time. The step is then set again, so that each recorded frame has a fixed length.
        Host.Clock.Step = null;
        source.Play();
        Host.Clock.Step = 0.02f;
        // The frames outrun the worker, which leaves gaps of silence but must lose nothing.
        List<float> heard = [];
        // The limit of 60 seconds turns a worker that hangs into a failed comparison instead of an
        // endless test.
        for (long end = Environment.TickCount64 + 60_000; source.IsPlaying && Environment.TickCount64 < end; )
            heard.AddRange(Recording.Of(Host, 1).Left.Where(sample => sample != 0f));
        Assert.Equal(expected, heard);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_clip_from_callbacks_plays_their_samples_in_a_loop(bool stream)
    {
        // Starts at a wrong value on purpose: only if the position callback is called with 0
        // before the first read does the ramp begin at 0.
        int position = -1;
        void Read(float[] data)
        {
            for (int i = 0; i < data.Length; i++)
                data[i] = position++ / 10_000f;
        }
        Play(AudioClip.Create("ramp", 5000, 1, 48_000, stream, Read, to => position = to), loop: true);
        // 50 frames are 48,000 samples, so the ramp of 5,000 runs through nine whole rounds and
        // part of a tenth, and sample 5,000 must be 0 again.
        Assert.Equal(Enumerable.Range(0, 48_000).Select(i => i % 5000 / 10_000f), Recording.Of(Host, 50).Left);
    }

    [Fact]
    public void Impossible_samples_never_reach_the_output()
    {
        AudioClip clip = AudioClip.Create("wild", 3, 1, 48_000);
        clip.SetData([float.NaN, 50f, -50f], 0);
        Play(clip);
        // Not-a-number becomes silence and values out of range are cut to 1 and -1. The fourth
        // sample lies behind the end of the clip.
        Assert.Equal([0f, 1f, -1f, 0f], Recording.Of(Host, 1).Left[..4]);
    }
}
