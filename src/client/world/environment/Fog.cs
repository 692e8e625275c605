/// <summary>The distances at which a fog begins and is full, and its colour.</summary>
internal readonly record struct Fog(float Start, float End, Color Color)
{
    /// <summary>At an amount of 1 the result is exactly <paramref name="to"/>, without rounding errors.</summary>
    public static Fog Lerp(Fog from, Fog to, float amount) =>
        amount >= 1f
            ? to
            : new(
                Maths.Lerp(from.Start, to.Start, amount),
                Maths.Lerp(from.End, to.End, amount),
                Color.Lerp(from.Color, to.Color, amount)
            );
}
