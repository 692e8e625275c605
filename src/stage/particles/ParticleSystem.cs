namespace Stage;

/// <summary>Small pictures that fly. They play when the object appears, unless told otherwise.</summary>
public sealed class ParticleSystem : Component
{
    private double playedUntil;

    /// <summary>Seconds; an endless effect plays until it is stopped.</summary>
    public float Duration { get; set; } = 5f;
    public bool Loop { get; set; } = true;
    public bool PlayOnWake { get; set; } = true;

    public bool IsPlaying => Time.Now < playedUntil;
    public bool IsStopped => !IsPlaying;

    protected override void WhenEnabled()
    {
        if (PlayOnWake)
            Play(false);
    }

    protected override void WhenDisabled() => Stop(false);

    public void Play(bool withChildren = true) =>
        Each(withChildren, one => one.playedUntil = one.Loop ? double.PositiveInfinity : Time.Now + one.Duration);

    public void Stop(bool withChildren = true) => Each(withChildren, one => one.playedUntil = 0);

    private void Each(bool withChildren, Action<ParticleSystem> action)
    {
        if (withChildren)
            foreach (ParticleSystem one in GetComponentsInChildren<ParticleSystem>(true))
                action(one);
        else
            action(this);
    }
}
