/*
 * Renders looping sounds with the synthesizer and checks that their loudness stays even from the
 * first to the last window. A fade or a dip where the end was joined to the start would show in
 * the outer windows.
 */
using Packer;

namespace Stage.Tests;

public sealed class SynthesizerTests
{
    [Theory]
    [InlineData("steady")]
    [InlineData("overtones")]
    [InlineData("wobble")]
    [InlineData("sweep")]
    [InlineData("noise")]
    public void A_loop_is_as_loud_at_its_seam_as_elsewhere(string sound)
    {
        // Several of these do not fit the 1.5 seconds in whole cycles: 333.3 Hz makes 499.95 and
        // the wobble of 5.3 Hz makes 7.95. The sweep even ends an octave above its start. A plain
        // cut would not join up, so the synthesizer has to make the seam itself.
        SoundPart part = sound switch
        {
            "steady" => new() { Tone = new(200, 200) },
            "overtones" => new()
            {
                Tone = new(333.3f, 333.3f),
                Overtones = [0.5f, 0.2f],
                HighPass = 100,
            },
            "wobble" => new() { Tone = new(440, 440), Wobble = new(5.3f, 0.02f) },
            "sweep" => new() { Tone = new(200, 400) },
            _ => new() { Noise = new(9000, 9000) },
        };
        float[] wave = Synthesizer
            .Render(
                new()
                {
                    Length = 1.5f,
                    Loop = true,
                    Parts = [part],
                },
                1
            )
            .Values;
        const int Window = 2400; // 50 milliseconds
        // The root mean square of each window. At 200 Hz a window holds ten whole periods, so the
        // level of a steady tone does not depend on where the window starts.
        double[] levels = [.. wave.Chunk(Window).Select(window => Math.Sqrt(window.Average(value => value * value)))];
        Assert.InRange(levels.Max(), levels.Average(), levels.Average() * 1.1);
        Assert.InRange(levels.Min(), levels.Average() * 0.9, levels.Average());
    }
}
