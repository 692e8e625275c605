using StageAudio;

namespace Stage.Audio;

/// <summary>Works out how loud a sound in the world is in each ear.</summary>
internal static class Spatial
{
    /// <summary>A sound closer to the listener than this moves towards the centre, so it never jumps sides.</summary>
    private const float HeadRadius = 1f;

    /// <summary>
    /// Returns the left and right gain for the nearest listener. Without a listener, sounds are heard from the origin.
    /// </summary>
    public static (float Left, float Right) Gains(Vector3 position, float minDistance, float maxDistance)
    {
        AudioListener? nearest = null;
        float distance = Vector3.Distance(position, Vector3.Zero);
        foreach (AudioListener listener in StageHost.Current.Audio.Listeners)
        {
            float own = Vector3.Distance(position, listener.AttenuationPosition);
            if (nearest == null || own < distance)
                (nearest, distance) = (listener, own);
        }
        Vector3 offset = nearest == null ? position : position - nearest.Node.Position;
        Vector3 right = nearest == null ? Vector3.Right : nearest.Node.Rotation * Vector3.Right;
        float pan = Vector3.Dot(offset, right) / MathF.Max(Vector3.Distance(offset, Vector3.Zero), HeadRadius);
        var (leftGain, rightGain) = Balance(pan);
        float attenuation = Attenuation(distance, minDistance, maxDistance);
        return (attenuation * leftGain, attenuation * rightGain);
    }

    /// <summary>Pans from -1 (left) to 1 (right). The nearer side keeps its full level.</summary>
    public static (float Left, float Right) Balance(float pan)
    {
        float far = MathF.Max(0f, MathF.Cos(pan * MathF.PI / 2f));
        return pan > 0f ? (far, 1f) : (1f, far);
    }

    private static float Attenuation(float distance, float min, float max)
    {
        if (distance <= min)
            return 1f;
        float share = distance < max ? (max - distance) / (max - min) : 0f;
        return share * share;
    }
}
