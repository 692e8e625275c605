namespace Stage;

/// <summary>
/// Moving air, which carries along the particles whose <see cref="ParticleOverLife.Wind"/> is set. Without a radius it
/// blows everywhere. The winds of several fields add up.
/// </summary>
public sealed class WindField : Behaviour
{
    /// <summary>The speed along the object's z axis, in units per second.</summary>
    public float Speed { get; set; } = 5f;

    /// <summary>The speed towards the object. Negative values blow away from it.</summary>
    public float Pull { get; set; }

    /// <summary>The speed around the object's z axis, counterclockwise as seen along it.</summary>
    public float Swirl { get; set; }

    /// <summary>If positive, the wind fades towards this distance from the object, and ends there.</summary>
    public float Radius { get; set; }

    /// <summary>By which fraction gusts strengthen and weaken the wind.</summary>
    public float Gusts { get; set; }

    /// <summary>Gusts per second.</summary>
    public float GustFrequency { get; set; } = 0.3f;

    private (Vector3 Center, Vector3 Forward, float Gust) now;

    /// <summary>Takes over the object's place and the moment's gust, for the calls of <see cref="AddTo"/>.</summary>
    internal void Prepare()
    {
        // Two waves without a common period do not look like a rhythm.
        float turns = Gusts == 0f ? 0f : (float)(Time.NowAsDouble * GustFrequency % 1000.0) * MathF.Tau;
        now = (Node.Position, Node.Forward, 1f + Gusts * 0.5f * (MathF.Sin(turns) + MathF.Sin(turns * 2.7f)));
    }

    /// <summary>Adds the wind at a place, in world space.</summary>
    /// <param name="strength">From 0 where the field ends to 1 at its centre, or everywhere if it has no end.</param>
    internal void AddTo(ref Vector3 wind, ref float strength, Vector3 place)
    {
        Vector3 offset = place - now.Center;
        float distance = offset.Length;
        float share = Radius > 0f ? 1f - distance / Radius : 1f;
        if (!(share > 0f))
            return;
        Vector3 velocity = now.Forward * Speed;
        if (Pull != 0f && distance > 1e-4f)
            velocity -= offset * (Pull / distance);
        if (Swirl != 0f)
            velocity += Vector3.Cross(now.Forward, offset).Normalized * Swirl;
        wind += velocity * (share * now.Gust);
        strength += share;
    }

    private protected override void Joined() => StageHost.Current.Particles.Winds.Add(this);

    private protected override void Left() => StageHost.Current.Particles.Winds.Remove(this);
}
