namespace SampleServer;

/// <summary>
/// The route of one of the townsfolk: around the well, now and then up a street and back, with rests between.
/// </summary>
public sealed class Stroll(int seed)
{
    private const float Speed = 1.5f;
    private const float StreetLength = 15f;

    /// <summary>Waypoints around the well; every fourth one is at the mouth of a street.</summary>
    private const int Corners = 16;

    private readonly Random random = new(seed);
    private readonly Queue<Spot> way = [];
    private readonly float radius = 3.4f + seed % 3 * 0.9f;
    private readonly int turn = seed % 2 == 0 ? 1 : Corners - 1;
    private int corner = (seed * 11 + 3) % Corners;
    private float rest;

    public Spot Start => Around(radius);

    /// <summary>Where the walker is so many seconds later.</summary>
    public Spot Step(Spot from, float seconds)
    {
        if ((rest -= seconds) > 0f)
            return from;
        if (way.Count == 0)
            Plan();
        Spot goal = way.Peek();
        float left = float.Hypot(goal.X - from.X, goal.Z - from.Z);
        float share = Speed * seconds / left;
        if (share < 1f)
            return new(float.Lerp(from.X, goal.X, share), float.Lerp(from.Z, goal.Z, share));
        if (random.Next(5) == 0)
            rest = 1f + random.NextSingle() * 4f;
        return way.Dequeue();
    }

    private void Plan()
    {
        corner = (corner + turn) % Corners;
        way.Enqueue(Around(radius));
        if (corner % 4 != 0 || random.Next(3) != 0)
            return;
        way.Enqueue(Around(StreetLength));
        way.Enqueue(Around(radius));
    }

    private Spot Around(float distance)
    {
        var (sin, cos) = float.SinCosPi(2f * corner / Corners);
        return new(sin * distance, cos * distance);
    }
}
