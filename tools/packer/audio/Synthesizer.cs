/*
 * Synthesizes a sound from a recipe by adding waves into one float buffer per channel. Render
 * checks the recipe, adds the parts in their order and finishes the result. A part becomes mono
 * waves, from AddSweep for noise and tones or from AddNotes for melodies; Wave renders them and
 * Mix adds them to the channels, wrapping them around the end of a loop. Finish then applies echo,
 * fade-out and normalisation, in that order, and interleaves the channels. All noise comes from
 * one seeded generator, so the order of parts, starts and channels is part of the result.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Stage.Audio;
using Stage.Content;
using Vector2 = Stage.Vector2;

namespace Packer;

/// <summary>Renders a <see cref="SoundRecipe"/>. The same recipe always gives the same samples.</summary>
internal sealed class Synthesizer
{
    private const int Rate = Mixer.Rate;
    private const float LongestSeconds = 600f;

    /// <summary>After this many decay times a sound has fallen by 52 dB and is cut off.</summary>
    private const float DecaysUntilSilent = 6f;

    /// <summary>A part that lasts for a whole loop overlaps its own beginning by this much.</summary>
    private const float SeamSeconds = 0.25f;

    /// <summary>
    /// Frequencies and levels are worked out once for this many samples, which is a third of a millisecond.
    /// </summary>
    private const int ControlFrames = 16;

    /// <summary>
    /// The delays of the echo's comb filters, on the first channel. The second channel's are 7 %
    /// longer.
    /// </summary>
    private static readonly float[] CombSeconds = [0.0997f, 0.1371f, 0.1811f, 0.2237f];

    private readonly SoundRecipe recipe;
    private readonly float[][] channels;
    private readonly Random random;

    private Synthesizer(SoundRecipe recipe, int seed)
    {
        this.recipe = recipe;
        random = new(seed);
        // One channel is enough unless something differs between left and right, which only echo,
        // a wide part or a pan can cause.
        bool isStereo = recipe.Echo > 0f || recipe.Parts.Any(part => part.Wide || part.Pan != 0f);
        channels = [.. Enumerable.Range(0, isStereo ? 2 : 1).Select(_ => new float[FramesOf(recipe.Length)])];
    }

    /// <param name="seed">Selects the noise.</param>
    public static Samples Render(SoundRecipe recipe, int seed)
    {
        // These checks come before the constructor, which sizes the buffers by the length and
        // looks into each part. Range patterns also reject NaN. The lower limit keeps the buffers
        // from being empty, and without that Mix would never finish wrapping a wave around a loop.
        Require(
            recipe.Length is >= 0.001f and <= LongestSeconds,
            $"\"Length\" is from 0.001 to {LongestSeconds} seconds."
        );
        Require(recipe.Peak is > 0f and <= 1f, "\"Peak\" is above 0 and at most 1.");
        Require(recipe.Parts is { Length: > 0 } && !recipe.Parts.Contains(null), "A sound needs \"Parts\".");
        Synthesizer synthesizer = new(recipe, seed);
        foreach (SoundPart part in recipe.Parts)
            synthesizer.Add(part);
        return synthesizer.Finish();
    }

    private static void Require(bool condition, string message)
    {
        if (!condition)
            throw new ContentException(message);
    }

    private static int FramesOf(double seconds) => (int)Math.Round(seconds * Rate);

    private void Add(SoundPart part)
    {
        Require(
            new object?[] { part.Noise, part.Tone, part.Notes }.Count(source => source is not null) == 1,
            "A part has exactly one of \"Noise\", \"Tone\" and \"Notes\"."
        );
        Require(
            part.At is not null && part.At.All(time => time >= 0f && time < recipe.Length),
            "The times in \"At\" lie within the sound's \"Length\"."
        );
        Require(part.Length is null or (> 0f and <= LongestSeconds), "A part's \"Length\" is above 0.");
        Require(part.Overtones is not null, "\"Overtones\" is a list.");
        foreach (float start in part.At!)
            if (part.Notes is not null)
                AddNotes(part, start);
            else
                AddSweep(part, start);
    }

    private void AddSweep(SoundPart part, float start)
    {
        // For noise these are cut-off frequencies, for a tone its pitch. Zero is rejected because
        // Wave divides by the first and raises their ratio to a power.
        Vector2 sweep = part.Noise ?? part.Tone!.Value;
        Require(
            sweep.X is > 0f and <= Rate / 2 && sweep.Y is > 0f and <= Rate / 2,
            "A sweep is [from, to] in hertz, up to 24000."
        );
        float seconds = LengthOf(part, recipe.Length);
        Envelope envelope = new(part.Attack, part.Decay, 0.005f, seconds);
        // A part that sounds throughout a loop is rendered longer by the seam, and Mix adds the
        // excess to the beginning. In a loop of 2 seconds the wave lasts 2.25, and its last 0.25
        // seconds fade out while its first fade in.
        if (recipe.Loop && part.Decay <= 0f && part.Length is null)
        {
            float seam = MathF.Min(SeamSeconds, seconds);
            // A constant tone of whole cycles meets itself in phase at the seam, so its two ramps
            // must add up to 1 in amplitude. Noise and sweeps don't match there and keep the ramps
            // of constant power.
            bool isSteady = part.Tone is not null && sweep.X == sweep.Y;
            envelope = new(seam, 0f, seam, seconds + seam) { IsInPhase = isSteady };
            if (isSteady)
                sweep = Vector2.One * WholeCycles(sweep.X);
        }
        float[] wave = Wave(part, sweep, envelope);
        // Rendering again draws new random numbers, so a wide noise differs between the channels.
        // Other parts share one wave.
        for (int channel = 0; channel < channels.Length; channel++)
            Mix(part, channel > 0 && part.Wide ? Wave(part, sweep, envelope) : wave, channel, start);
    }

    private void AddNotes(SoundPart part, float start)
    {
        string[] words = part.Notes!.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        Require(
            words.Length > 0 && part.Beat >= 0.01f,
            "\"Notes\" needs at least one note, and a \"Beat\" of 0.01 seconds or more."
        );
        // A decaying note may ring on over the notes after it, while one without decay ends with
        // its beat.
        float seconds = LengthOf(part, part.Decay > 0f ? recipe.Length : part.Beat);
        Envelope envelope = new(part.Attack, part.Decay, MathF.Max(part.Attack, 0.02f), seconds);
        // Notes use no random numbers and share one envelope, so a repeated note can reuse its
        // wave.
        Dictionary<string, float[]> waves = [];
        // A beat that only partly fits is still played: 2.2 seconds with beats of 0.5 give 5. The
        // small deduction keeps a rounding error from adding a beat, as when 4 comes out slightly
        // above 4.
        int beats = (int)Math.Ceiling((recipe.Length - start) / part.Beat - 0.001);
        for (int beat = 0; beat < beats; beat++)
            foreach (string note in words[beat % words.Length].Split('+').Where(note => note != "-"))
            {
                if (!waves.TryGetValue(note, out float[]? wave))
                    waves[note] = wave = Wave(part, Vector2.One * FrequencyOf(note), envelope);
                for (int channel = 0; channel < channels.Length; channel++)
                    Mix(part, wave, channel, start + (double)beat * part.Beat);
            }
    }

    /// <summary>The nearest frequency that comes out even at the end of the loop.</summary>
    private float WholeCycles(float frequency)
    {
        // Takes the length from the buffer, which is rounded to whole frames and is what really
        // repeats. In a loop of 2 seconds 440.3 Hz makes 880.6 cycles, which become 881 and so
        // 440.5 Hz. At least one cycle remains, but 0 stays 0, for no wobble.
        float loop = (float)channels[0].Length / Rate;
        return frequency > 0f ? MathF.Max(1f, MathF.Round(frequency * loop)) / loop : 0f;
    }

    /// <summary>
    /// A length in the recipe wins. Otherwise an attack of 0.002 and a decay of 0.5 give 3.002
    /// seconds, if the longest allowed is not shorter.
    /// </summary>
    private static float LengthOf(SoundPart part, float longest) =>
        part.Length ?? (part.Decay > 0f ? MathF.Min(longest, part.Attack + DecaysUntilSilent * part.Decay) : longest);

    private static float FrequencyOf(string note)
    {
        // The index in the string is the number of semitones above C, with dots for the black
        // keys. A name of the wrong length gives -1, which ends the check below before it reads
        // the last character, so an empty note fails cleanly.
        int semitone = note.Length is 2 or 3 ? "C.D.EF.G.A.B".IndexOf(note[0]) : -1;
        // Gives -1 for "b", 1 for "#" and -2 for other characters, which is rejected. A dot would
        // pass as 0 and is excluded by the check for dots.
        int accidental = note.Length == 3 ? "b.#".IndexOf(note[1]) - 1 : 0;
        Require(
            semitone >= 0 && accidental >= -1 && !note.Contains('.') && char.IsAsciiDigit(note[^1]),
            $"\"{note}\" is not a note like \"C4\" or \"F#5\"."
        );
        // Counts from A4, which is semitone 9 of octave 4. "F#4" gives (5 + 1 - 9) / 12 = -0.25
        // octaves, or about 370 Hz.
        return 440f * MathF.Pow(2f, note[^1] - '4' + (semitone + accidental - 9) / 12f);
    }

    /// <summary>Attack and release are quarter sine waves, so two that overlap keep a constant power.</summary>
    private readonly record struct Envelope(float Attack, float Decay, float Release, float Length)
    {
        /// <summary>Waves that overlap in phase add up in amplitude, so that stays constant instead.</summary>
        public bool IsInPhase { get; init; }

        /// <summary>
        /// Past the end the release ramp gets a negative time and returns 0, so the level may be
        /// asked for beyond the length, as Wave does for its last slope.
        /// </summary>
        public float At(float time) =>
            Ramp(time, Attack) * Ramp(Length - time, Release) * (Decay > 0f ? MathF.Exp(-time / Decay) : 1f);

        private float Ramp(float time, float duration)
        {
            // With an attack of 0 the first case already holds at time 0, so nothing is divided by
            // 0. Halfway through a seam both ramps are 0.707: their squares add up to 1, which is
            // constant power, or constant amplitude once they are squared in phase.
            float ramp = time >= duration ? 1f : MathF.Sin(MathF.Max(0f, time) / duration * MathF.PI / 2f);
            return IsInPhase ? ramp * ramp : ramp;
        }
    }

    /// <summary>Renders one start of a part, or one note, in mono.</summary>
    private float[] Wave(SoundPart part, Vector2 sweep, Envelope envelope)
    {
        var wave = new float[FramesOf(envelope.Length)];
        float highPass = Smoothing(part.HighPass);
        // The wobble must also come out even at the end of the loop, or the pitch would not be in
        // phase at the seam.
        float wobbling = envelope.IsInPhase ? WholeCycles(part.Wobble.X) : part.Wobble.X;
        double phase = 0;
        float once = 0f;
        float twice = 0f;
        float low = 0f;
        for (int start = 0; start < wave.Length; start += ControlFrames)
        {
            float time = (float)start / Rate;
            // The sweep is even in octaves, not in hertz: from 200 to 800 Hz it passes 400
            // halfway.
            float frequency = sweep.X * MathF.Pow(sweep.Y / sweep.X, time / envelope.Length);
            float wobble = 1f + part.Wobble.Y * MathF.Sin(MathF.Tau * wobbling * time);
            float level = envelope.At(time);
            // The level moves in a straight line to that of the next block, since a jump at each
            // block would be audible.
            float slope = (envelope.At(time + (float)ControlFrames / Rate) - level) / ControlFrames;
            float lowPass = Smoothing(frequency);
            // Filtering removes power; this restores it, so that "Volume" means the same for every cut-off.
            float noiseGain = wobble * 2f / MathF.Sqrt(lowPass);
            for (int i = start; i < Math.Min(start + ControlFrames, wave.Length); i++, level += slope)
            {
                float sample;
                if (part.Noise is null)
                {
                    sample = Harmonics(phase, frequency, part.Overtones);
                    // Counts cycles, and adds them up so that a change of frequency bends the wave
                    // without a jump. Keeping only the fraction preserves precision, and harmonics
                    // don't notice because they are whole multiples.
                    phase = (phase + (double)frequency * wobble / Rate) % 1;
                }
                else
                {
                    // Two low-pass filters in a row make the cut-off steeper. Their states carry
                    // over from block to block.
                    once += (random.NextSingle() * 2f - 1f - once) * lowPass;
                    twice += (once - twice) * lowPass;
                    sample = twice * noiseGain;
                }
                // Subtracting the slow part of the signal leaves a high-pass filter. With a
                // cut-off of 0 the coefficient is 0, so nothing is subtracted.
                low += (sample - low) * highPass;
                wave[i] = (sample - low) * level;
            }
        }
        return wave;
    }

    /// <summary>The coefficient of a one-pole low-pass filter.</summary>
    private static float Smoothing(float cutOff) => 1f - MathF.Exp(-MathF.Tau * MathF.Max(0f, cutOff) / Rate);

    private static float Harmonics(double phase, float frequency, float[] overtones)
    {
        float angle = (float)phase * MathF.Tau;
        float sum = MathF.Sin(angle);
        // Index 0 is the second harmonic. Those at or above half the sample rate are left out, as
        // they would fold back to wrong pitches: a tone of 10000 Hz keeps its second harmonic but
        // not its third.
        for (int i = 0; i < overtones.Length && frequency * (i + 2) < Rate / 2; i++)
            sum += overtones[i] * MathF.Sin(angle * (i + 2));
        return sum;
    }

    private void Mix(SoundPart part, ReadOnlySpan<float> wave, int channel, double startSeconds)
    {
        var (left, right) = Spatial.Balance(Math.Clamp(part.Pan, -1f, 1f));
        float gain = part.Volume * (channel == 0 ? left : right);
        float[] output = channels[channel];
        // A start just before the end can round up to the full length, which then adds nothing in
        // the first round.
        int at = Math.Min(FramesOf(startSeconds), output.Length);
        // In a loop the rest goes on at the beginning, as often as needed: 2.25 seconds that start
        // at 0.5 in a loop of 1 are added as 0.5, 1 and 0.75. Without a loop the rest is dropped.
        do
        {
            int count = Math.Min(wave.Length, output.Length - at);
            AddScaled(output.AsSpan(at, count), wave[..count], gain);
            wave = wave[count..];
            at = 0;
        } while (recipe.Loop && wave.Length > 0);
    }

    /// <summary>
    /// Adds whole vectors first and then the samples left over. The input must be at least as long
    /// as the output. If both lie in one array they must not overlap, or a vector would read
    /// samples that are not yet updated.
    /// </summary>
    private static void AddScaled(Span<float> output, ReadOnlySpan<float> input, float gain)
    {
        Span<Vector<float>> outputs = MemoryMarshal.Cast<float, Vector<float>>(output);
        ReadOnlySpan<Vector<float>> inputs = MemoryMarshal.Cast<float, Vector<float>>(input);
        for (int i = 0; i < outputs.Length; i++)
            outputs[i] += inputs[i] * gain;
        for (int i = outputs.Length * Vector<float>.Count; i < output.Length; i++)
            output[i] += input[i] * gain;
    }

    /// <summary>
    /// Adds four feedback comb filters. Their delays differ between the channels, which widens the sound.
    /// </summary>
    private void AddEcho(int channel)
    {
        const float Feedback = 0.62f;
        // The longest delay is about 0.24 seconds, so the feedback runs some 20 times in this span
        // and falls below a ten-thousandth.
        const float WarmUpSeconds = 5f;
        float[] output = channels[channel];
        // For a loop the filters first run over its end, so that the echo of the end is heard at the beginning.
        int warmUp = recipe.Loop ? FramesOf(WarmUpSeconds) : 0;
        var dry = new float[warmUp + output.Length];
        output.CopyTo(dry, warmUp);
        // Goes backwards because a loop shorter than the warm-up copies from samples that were
        // themselves filled here. With a loop of 2 seconds, second 2.9 is taken from 4.9, which
        // came from 6.9.
        for (int i = warmUp - 1; i >= 0; i--)
            dry[i] = dry[i + output.Length];
        foreach (float seconds in CombSeconds)
        {
            int delay = FramesOf(seconds * (1 + 0.07 * channel));
            float[] wet = [.. dry];
            // Each block adds the one before it, which already contains its own echoes, so they
            // return at 0.62, 0.38 and so on. A block is at most one delay long and thus never
            // overlaps its source.
            for (int at = delay; at < wet.Length; at += delay)
            {
                int count = Math.Min(delay, wet.Length - at);
                AddScaled(wet.AsSpan(at, count), wet.AsSpan(at - delay, count), Feedback);
            }
            // Leaves only the echoes, since the output already contains the dry sound.
            AddScaled(wet, dry, -1f);
            AddScaled(output, wet.AsSpan(warmUp), recipe.Echo / 2f);
        }
    }

    private Samples Finish()
    {
        int frames = channels[0].Length;
        // A loop gets no fade, as its end has to lead on to its beginning. Otherwise the last 5
        // milliseconds fall to exactly 0, after the echo is added, so that a cut-off echo doesn't
        // click either.
        int fadeOut = recipe.Loop ? 0 : Math.Min(frames, FramesOf(0.005));
        var samples = new float[frames * channels.Length];
        float peak = 0f;
        for (int channel = 0; channel < channels.Length; channel++)
        {
            if (recipe.Echo > 0f)
                AddEcho(channel);
            float[] output = channels[channel];
            for (int i = 0; i < fadeOut; i++)
                output[frames - 1 - i] *= (float)i / fadeOut;
            for (int i = 0; i < frames; i++)
            {
                samples[i * channels.Length + channel] = output[i];
                // One peak for all channels, so that normalising keeps their balance.
                peak = MathF.Max(peak, MathF.Abs(output[i]));
            }
        }
        // Rejects silence, which can't be scaled to a peak, and overflow. A NaN sample also ends
        // here, because MathF.Max passes NaN on and it is not above 0.
        Require(peak > 0f && float.IsFinite(peak), "The recipe makes no sound.");
        for (int i = 0; i < samples.Length; i++)
            samples[i] *= recipe.Peak / peak;
        return new(channels.Length, Rate, samples);
    }
}
