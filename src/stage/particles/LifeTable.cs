namespace Stage.Particles;

/// <summary>
/// The over-life size curve and colour gradient, sampled once for a draw. Large systems look their particles' values up
/// here, which is several times faster than evaluating each.
/// </summary>
internal sealed class LifeTable
{
    /// <summary>Below this many particles, filling the table costs more than it saves.</summary>
    public const int MinParticles = 500;
    private const int Steps = 255;

    private readonly float[] sizes = new float[Steps + 2];
    private readonly Color32[] colors = new Color32[Steps + 1];

    public LifeTable Fill(ParticleOverLife life)
    {
        if (life.Size.Curve is { } curve)
            for (int i = 0; i < sizes.Length; i++)
                sizes[i] = curve.Evaluate(MathF.Min((float)i / Steps, 1f));
        if (life.Color is { } gradient)
            for (int i = 0; i < colors.Length; i++)
                colors[i] = gradient.Evaluate((float)i / Steps);
        return this;
    }

    public float SizeAt(float age)
    {
        int step = Math.Clamp((int)(age * Steps), 0, Steps);
        return sizes[step] + (sizes[step + 1] - sizes[step]) * (age * Steps - step);
    }

    public Color32 ColorAt(float age) => colors[Math.Clamp((int)(age * Steps + 0.5f), 0, Steps)];
}
