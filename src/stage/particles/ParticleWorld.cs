namespace Stage.Particles;

/// <summary>Simulates particles and trails, after the late-frame hooks.</summary>
internal sealed class ParticleWorld
{
    internal void Run() { }
}
