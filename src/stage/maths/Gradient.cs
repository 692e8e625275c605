namespace Stage;

/// <summary>A colour at a place between 0 and 1.</summary>
public struct GradientColorKey(Color color, float time)
{
    public Color Color = color;
    public float Time = time;
}

/// <summary>An alpha at a place between 0 and 1.</summary>
public struct GradientAlphaKey(float alpha, float time)
{
    public float Alpha = alpha;
    public float Time = time;
}

/// <summary>Colours from 0 to 1, with the alpha on keys of its own. A new one is white throughout.</summary>
[Serializable]
public sealed class Gradient
{
    private GradientColorKey[] colors = [new(Color.White, 0f), new(Color.White, 1f)];
    private GradientAlphaKey[] alphas = [new(1f, 0f), new(1f, 1f)];

    public Gradient() { }

    /// <summary>From one colour to another.</summary>
    public Gradient(Color from, Color to) =>
        (ColorKeys, AlphaKeys) = ([new(from, 0f), new(to, 1f)], [new(from.A, 0f), new(to.A, 1f)]);

    /// <summary>Copies: change them and set them again.</summary>
    public GradientColorKey[] ColorKeys
    {
        get => [.. colors];
        set => colors = [.. value.OrderBy(k => k.Time)];
    }
    public GradientAlphaKey[] AlphaKeys
    {
        get => [.. alphas];
        set => alphas = [.. value.OrderBy(k => k.Time)];
    }

    /// <summary>Keeps each key's colour up to the next one instead of blending.</summary>
    public bool IsStepped { get; set; }

    public Color Evaluate(float time)
    {
        time = Maths.Clamp01(time);
        return ColorAt(time).WithAlpha(AlphaAt(time));
    }

    private Color ColorAt(float time)
    {
        if (colors.Length == 0)
            return Color.White;
        int next = 0;
        while (next < colors.Length && colors[next].Time <= time)
            next++;
        ref GradientColorKey before = ref colors[Math.Max(next - 1, 0)];
        if (next == 0 || next == colors.Length || IsStepped)
            return before.Color;
        ref GradientColorKey after = ref colors[next];
        return Color.LerpUnclamped(before.Color, after.Color, (time - before.Time) / (after.Time - before.Time));
    }

    private float AlphaAt(float time)
    {
        if (alphas.Length == 0)
            return 1f;
        int next = 0;
        while (next < alphas.Length && alphas[next].Time <= time)
            next++;
        GradientAlphaKey before = alphas[Math.Max(next - 1, 0)];
        if (next == 0 || next == alphas.Length || IsStepped)
            return before.Alpha;
        GradientAlphaKey after = alphas[next];
        return before.Alpha + (after.Alpha - before.Alpha) * ((time - before.Time) / (after.Time - before.Time));
    }
}
