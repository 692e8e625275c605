/*
 * Measures three physics operations separately on one shared world, which Prepare fills with a
 * wavy terrain, boxes, balls and a walker. Positions come from a seeded generator that GroundRay
 * keeps drawing from.
 */
using BenchmarkDotNet.Attributes;
using Stage;

namespace Bench;

/// <summary>Rays, character moves and bodies on a terrain of 200,000 triangles with 1,000 boxes on it.</summary>
[MemoryDiagnoser]
public class PhysicsCosts : HeadlessBench
{
    /// <summary>
    /// Two triangles a cell make 316 × 316 × 2 = 199,712.
    /// </summary>
    private const int Cells = 316;

    private readonly Random random = new(1);
    private readonly List<RigidBody> balls = [];
    private CharacterController walker = null!;
    private int moves;

    protected override void Prepare()
    {
        // A row of cells has one more corner than cells, so heights needs 317 × 317 values.
        const int Side = Cells + 1;
        float[] heights =
        [
            .. Enumerable.Range(0, Side * Side).Select(i => MathF.Sin(i % Side * 0.2f) * MathF.Cos(i / Side * 0.2f)),
        ];
        new SceneObject("Land").AddComponent<TerrainCollider>().Data = new(new(Cells, 2, Cells), Cells, heights);
        for (int i = 0; i < 1000; i++)
            new SceneObject("Box").AddComponent<BoxCollider>().Node.Position = Anywhere(0);
        for (int i = 0; i < 100; i++)
        {
            balls.Add(new SceneObject("Ball", typeof(SphereCollider)).AddComponent<RigidBody>());
            balls[i].Position = new(100 + i, 2, 100 + i);
        }
        walker = new SceneObject("Walker").AddComponent<CharacterController>();
        walker.Node.Position = new(150, 3, 120);
    }

    /// <summary>
    /// From 499 down 500 the ray reaches -1, the lowest height the terrain can have.
    /// </summary>
    [Benchmark]
    public bool GroundRay() => Physics.Raycast(Anywhere(499), -Vector3.Up, 500);

    /// <summary>
    /// Turning one degree a call leads the walker round a small circle, so it stays near its start.
    /// </summary>
    [Benchmark]
    public CollisionSides CharacterMove() =>
        walker.Move(Quaternion.Euler(0, moves++ % 360, 0) * new Vector3(0, -0.1f, 0.1f));

    [Benchmark]
    public void StepOfHundredBodies()
    {
        // Bodies that came to rest would otherwise sleep and cost next to nothing.
        balls.ForEach(static ball => ball.WakeUp());
        Physics.Simulate(0.02f);
    }

    private Vector3 Anywhere(float height) => new(random.NextSingle() * Cells, height, random.NextSingle() * Cells);
}
