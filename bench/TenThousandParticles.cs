using BenchmarkDotNet.Attributes;
using Stage;
using Stage.Graphics;

namespace Bench;

/// <summary>
/// Moves 10,000 particles and builds their quads, against a bare loop that does the least that could be done for that.
/// </summary>
[MemoryDiagnoser]
public class TenThousandParticles : HeadlessBench
{
    private const int Count = 10_000;
    private const float Step = 0.02f;

    private readonly DynamicGeometry geometry = new();
    private readonly DynamicVertex[] bareVertices = new DynamicVertex[Count * 4];
    private Particle[] bare = [];
    private ParticleRenderer renderer = null!;

    /// <summary>Adds a size curve and a colour gradient, which the bare loop does not have.</summary>
    [Params(false, true)]
    public bool Curves { get; set; }

    protected override void Prepare()
    {
        ParticleSystem system = new SceneObject("Particles").AddComponent<ParticleSystem>();
        system.Main = new()
        {
            MaxParticles = Count,
            Lifetime = new(1.5f, 2.5f),
            Gravity = 1,
        };
        system.Emission.Rate = Count * 0.55f;
        if (Curves)
            system.OverLife = new()
            {
                Size = new(AnimationCurve.EaseInOut(0, 1, 1, 0)),
                Color = new(Color.White, Color.Clear),
            };
        renderer = system.GetComponent<ParticleRenderer>()!;
        system.Simulate(5);
        system.Play();
        system.Emit(Count);
        bare = system.GetParticles();
    }

    [Benchmark(Baseline = true)]
    public void BareLoop()
    {
        for (int i = 0; i < bare.Length; i++)
        {
            ref Particle p = ref bare[i];
            p.Velocity.Y -= 9.81f * Step;
            p.Position += p.Velocity * Step;
            p.RemainingLifetime -= Step;
            Vector3 x = Vector3.Right * (p.StartSize.X * 0.5f);
            Vector3 y = Vector3.Up * (p.StartSize.Y * 0.5f);
            bareVertices[i * 4] = new(p.Position - x - y, p.StartColor, new(0, 0));
            bareVertices[i * 4 + 1] = new(p.Position - x + y, p.StartColor, new(0, 1));
            bareVertices[i * 4 + 2] = new(p.Position + x + y, p.StartColor, new(1, 1));
            bareVertices[i * 4 + 3] = new(p.Position + x - y, p.StartColor, new(1, 0));
        }
    }

    /// <summary>
    /// A whole headless frame, in which about a hundred particles die and are born, then bounds and quads.
    /// </summary>
    [Benchmark]
    public Bounds Ours()
    {
        Host.Step();
        geometry.Clear();
        renderer.Build(geometry, null);
        return renderer.Bounds;
    }
}
