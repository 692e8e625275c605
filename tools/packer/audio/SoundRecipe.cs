using Stage;

namespace Packer;

/// <summary>The contents of a ".sound.json" file. Times are in seconds and frequencies in hertz.</summary>
[Serializable]
internal sealed class SoundRecipe
{
    public float Length = 1f;

    /// <summary>The finished sound is normalised to this level.</summary>
    public float Peak = 0.7f;

    /// <summary>
    /// Whatever sounds past the end is added to the beginning, so that the sound repeats without a click.
    /// </summary>
    public bool Loop = false;

    /// <summary>The level of the reverberation, from 0 to 1.</summary>
    public float Echo = 0f;
    public SoundPart[] Parts = [];
}

/// <summary>
/// One instrument of a recipe. It has exactly one of <see cref="Noise"/>, <see cref="Tone"/> and <see cref="Notes"/>.
/// </summary>
[Serializable]
internal sealed class SoundPart
{
    /// <summary>White noise whose low-pass cut-off sweeps from X to Y.</summary>
    public Vector2? Noise = null;

    /// <summary>A tone that sweeps from X to Y.</summary>
    public Vector2? Tone = null;

    /// <summary>
    /// One word per beat, repeated to the end: a note such as "F#4", a chord such as "C4+E4", or "-" for a rest.
    /// </summary>
    public string? Notes = null;

    /// <summary>The seconds from one word of <see cref="Notes"/> to the next.</summary>
    public float Beat = 0.5f;

    /// <summary>The times at which the part starts.</summary>
    public float[] At = [0f];

    /// <summary>
    /// How long each start or note sounds. By default that is until it has decayed, or the whole sound.
    /// </summary>
    public float? Length = null;
    public float Volume = 1f;
    public float Attack = 0.002f;

    /// <summary>The time in which the level falls to 37 %. With 0 it stays constant.</summary>
    public float Decay = 0f;

    /// <summary>The rate and the depth of a modulation: of the level for noise, and of the pitch for tones.</summary>
    public Vector2 Wobble = default;
    public float HighPass = 0f;

    /// <summary>The levels of the second, third and higher harmonics.</summary>
    public float[] Overtones = [];

    /// <summary>From -1 (left) to 1 (right).</summary>
    public float Pan = 0f;

    /// <summary>Gives each channel noise of its own, so that it surrounds the listener.</summary>
    public bool Wide = false;
}
