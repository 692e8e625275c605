/*
 * Supplies the arithmetic that lets one generic tween class work on numbers, text, vectors,
 * rotations, colours and rectangles. TweenerCore and Tweens.Through take TweenValues<T>.Known,
 * which looks up the entry for T in a shared table. The blend functions get an eased progress that
 * can lie outside 0 to 1, so entries extrapolate, clamp or round as their type needs.
 */
using Stage;

namespace Tweening;

public delegate void TweenCallback();
public delegate void TweenCallback<in T>(T value);
/// <summary>
/// Called when the tween begins and again while it runs if axes are kept or values snapped, so it
/// has to return the present value.
/// </summary>
public delegate T TweenGetter<out T>();
/// <summary>
/// Receives the full new value, not an increment. Code that wants increments has to remember the
/// last value itself.
/// </summary>
public delegate void TweenSetter<in T>(T value);

/// <summary>
/// The arithmetic that a tween needs for a value type: interpolation, addition, and distance for speed-based tweens.
/// </summary>
internal sealed record TweenValues<T>(
    Func<T, T, float, T> Blend,
    Func<T, T, T> Add,
    Func<T, T, T> Subtract,
    Func<T, float> Size
)
{
    /// <summary>
    /// Looked up once for each T and then kept. For a type without an entry the initializer throws,
    /// so callers get a TypeInitializationException with this exception inside it.
    /// </summary>
    public static readonly TweenValues<T> Known =
        (TweenValues<T>?)TweenValues.For(typeof(T))
        ?? throw new NotSupportedException($"Values of {typeof(T)} cannot be tweened.");
}

/// <summary>
/// Not generic, so that there is one table for all value types; a static field in
/// TweenValues&lt;T&gt; would exist once for each T.
/// </summary>
internal static class TweenValues
{
    /// <summary>
    /// Matches the exact type, without conversions, so a short or an enum finds nothing and gives
    /// null.
    /// </summary>
    public static object? For(Type type) => Table.Find(kind => kind.GetType().GenericTypeArguments[0] == type);

    /// <summary>
    /// Integers blend through double or decimal because a difference can overflow their own type,
    /// as from -2 to 2 billion in int. Unsigned ones are also clamped, since an overshoot could go
    /// below zero. Rotations add by multiplying, and subtracting gives b.Inverse * a, so that
    /// adding it to b yields a again. Text subtracts to the whole new text, which makes its speed
    /// one in characters.
    /// </summary>
    private static readonly List<object> Table =
    [
        new TweenValues<float>((a, b, f) => a + (b - a) * f, (a, b) => a + b, (a, b) => a - b, MathF.Abs),
        new TweenValues<double>(
            (a, b, f) => a + (b - a) * f,
            (a, b) => a + b,
            (a, b) => a - b,
            a => (float)Math.Abs(a)
        ),
        new TweenValues<int>(
            (a, b, f) => (int)Math.Round(a + ((double)b - a) * f),
            (a, b) => a + b,
            (a, b) => a - b,
            a => Math.Abs((float)a)
        ),
        new TweenValues<uint>(
            (a, b, f) => (uint)Math.Clamp(Math.Round(a + ((double)b - a) * f), 0, uint.MaxValue),
            (a, b) => a + b,
            (a, b) => a - b,
            a => a
        ),
        new TweenValues<long>(
            (a, b, f) => a + (long)Math.Round(((double)b - a) * f),
            (a, b) => a + b,
            (a, b) => a - b,
            a => Math.Abs((float)a)
        ),
        new TweenValues<ulong>(
            (a, b, f) => (ulong)Math.Clamp(Math.Round(a + ((decimal)b - a) * (decimal)f), 0, ulong.MaxValue),
            (a, b) => a + b,
            (a, b) => a - b,
            a => a
        ),
        new TweenValues<string>(Overwrite, (a, b) => a + b, (a, b) => a, a => a.Length),
        new TweenValues<Vector2>(Vector2.LerpUnclamped, (a, b) => a + b, (a, b) => a - b, a => a.Length),
        new TweenValues<Vector3>(Vector3.LerpUnclamped, (a, b) => a + b, (a, b) => a - b, a => a.Length),
        new TweenValues<Vector4>(
            (a, b, f) => a + (b - a) * f,
            (a, b) => a + b,
            (a, b) => a - b,
            a => MathF.Sqrt(a.SqrLength)
        ),
        new TweenValues<Quaternion>(
            Quaternion.SlerpUnclamped,
            (a, b) => a * b,
            (a, b) => b.Inverse * a,
            a => Quaternion.Angle(Quaternion.Identity, a)
        ),
        new TweenValues<Color>(
            Color.LerpUnclamped,
            (a, b) => a + b,
            (a, b) => new(a.R - b.R, a.G - b.G, a.B - b.B, a.A - b.A),
            a => MathF.Sqrt(((Vector4)a).SqrLength)
        ),
        new TweenValues<Rect>(
            (a, b, f) =>
                new(Vector2.LerpUnclamped(a.Position, b.Position, f), Vector2.LerpUnclamped(a.Size, b.Size, f)),
            (a, b) => new(a.Position + b.Position, a.Size + b.Size),
            (a, b) => new(a.Position - b.Position, a.Size - b.Size),
            a => MathF.Sqrt(a.Position.SqrLength + a.Size.SqrLength)
        ),
        new TweenValues<RectOffset>(
            (a, b, f) => Combine(a, b, (x, y) => (int)MathF.Round(x + (y - x) * f)),
            (a, b) => Combine(a, b, (x, y) => x + y),
            (a, b) => Combine(a, b, (x, y) => x - y),
            a => MathF.Sqrt(a.Left * a.Left + a.Right * a.Right + a.Top * a.Top + a.Bottom * a.Bottom)
        ),
    ];

    /// <summary>Types the new text over the old one, at an even pace whatever tags it has.</summary>
    private static string Overwrite(string old, string text, float share)
    {
        // The clamp keeps overshooting eases within the text. With 10 characters, a share of 0.34
        // gives 3.
        int count = (int)MathF.Round(RichText.CharactersOf(text).Count * Maths.Clamp01(share));
        // Typing "Hello" over "Goodbye" at share 0.6 gives "Hel" and "dbye". The tail of a longer
        // old text would remain at share 1, but TweenerCore writes the end value itself there.
        return RichText.Split(text, count).Before + RichText.Split(old, count).After;
    }

    /// <summary>
    /// Applies the function side by side, in the order that the constructor takes them.
    /// </summary>
    private static RectOffset Combine(RectOffset a, RectOffset b, Func<int, int, int> each) =>
        new(each(a.Left, b.Left), each(a.Right, b.Right), each(a.Top, b.Top), each(a.Bottom, b.Bottom));
}
