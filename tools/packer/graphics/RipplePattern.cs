namespace Packer;

/// <summary>
/// Raindrops on water: rings that widen and die away. Each frame tiles, and the last leads into the first.
/// </summary>
internal static class RipplePattern
{
    /// <summary>The radius at which a ring has died away, as a fraction of the frame's side.</summary>
    private const float Reach = 0.2f;

    /// <summary>How far a drop can be from its even place, as a fraction of the frame's side.</summary>
    private const float Jitter = 0.15f;

    /// <summary>Returns the heights in a square, from -1 to 1.</summary>
    /// <param name="time">From 0 to 1 over the flip-book. Each drop falls once in that time.</param>
    public static float[] Generate(int size, int drops, float time)
    {
        Random random = new(drops);
        float[] heights = new float[size * size];
        for (int drop = 0; drop < drops; drop++)
        {
            // The steps keep all drops apart. Clusters and gaps would show as rows where the pattern repeats.
            float centreX = (drop * 0.7549f + random.NextSingle() * Jitter) % 1f;
            float centreY = (drop * 0.5698f + random.NextSingle() * Jitter) % 1f;
            float age = (time + (float)drop / drops) % 1f;
            for (int i = 0; i < heights.Length; i++)
            {
                float x = MathF.IEEERemainder((float)(i % size) / size - centreX, 1f);
                float y = MathF.IEEERemainder((float)(i / size) / size - centreY, 1f);
                float wave = (MathF.Sqrt(x * x + y * y) / Reach - age) * 4f;
                if (MathF.Abs(wave) < 1f)
                    heights[i] += MathF.Sin(wave * MathF.Tau) * (1f - MathF.Abs(wave)) * (1f - age);
            }
        }
        return heights;
    }
}
