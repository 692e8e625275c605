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
        Color color = Color.White;
        if (colors.Length > 0)
        {
            var (a, b, share) = Between(colors, static k => k.Time, time);
            color = Color.LerpUnclamped(a.Color, b.Color, share);
        }
        color.A = 1f;
        if (alphas.Length == 0)
            return color;
        var (low, high, part) = Between(alphas, static k => k.Time, time);
        return color.WithAlpha(Maths.Lerp(low.Alpha, high.Alpha, part));
    }

    private (T Before, T After, float Share) Between<T>(T[] keys, Func<T, float> at, float time)
    {
        int next = Array.FindIndex(keys, k => at(k) > time);
        if (next < 0)
            return (keys[^1], keys[^1], 0f);
        if (next == 0)
            return (keys[0], keys[0], 0f);
        float from = at(keys[next - 1]);
        return (keys[next - 1], keys[next], IsStepped ? 0f : (time - from) / (at(keys[next]) - from));
    }
}
