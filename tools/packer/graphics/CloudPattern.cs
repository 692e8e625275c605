namespace Packer;

/// <summary>Fractal gradient noise that tiles.</summary>
internal static class CloudPattern
{
    /// <summary>Returns the rows of a square, stretched to the range from 0 to 1.</summary>
    public static float[] Generate(int size, int cells, int octaves, Random random)
    {
        float[] values = new float[size * size];
        for (int octave = 0; octave < octaves && cells << octave <= size; octave++)
            AddOctave(values, size, cells << octave, MathF.Pow(0.55f, octave), random);
        float lowest = values.Min();
        float range = MathF.Max(values.Max() - lowest, 1e-6f);
        return Array.ConvertAll(values, value => (value - lowest) / range);
    }

    private static void AddOctave(float[] values, int size, int cells, float weight, Random random)
    {
        var gradients = new (float X, float Y)[cells * cells];
        for (int i = 0; i < gradients.Length; i++)
            gradients[i] = MathF.SinCos(random.NextSingle() * MathF.Tau);

        // The square's rows and columns cross the cells at the same places.
        var places = new (int Cell, int Next, float Within, float Blend)[size];
        for (int i = 0; i < size; i++)
        {
            float at = (i + 0.5f) * cells / size;
            float within = at - (int)at;
            places[i] = (
                (int)at,
                ((int)at + 1) % cells,
                within,
                within * within * within * (within * (within * 6f - 15f) + 10f)
            );
        }

        for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
        {
            var (left, right, u, blendU) = places[x];
            var (top, bottom, v, blendV) = places[y];
            float Slope(int column, int row, float du, float dv) =>
                gradients[row * cells + column].X * du + gradients[row * cells + column].Y * dv;
            float upper = float.Lerp(Slope(left, top, u, v), Slope(right, top, u - 1f, v), blendU);
            float lower = float.Lerp(Slope(left, bottom, u, v - 1f), Slope(right, bottom, u - 1f, v - 1f), blendU);
            values[y * size + x] += float.Lerp(upper, lower, blendV) * weight;
        }
    }
}
