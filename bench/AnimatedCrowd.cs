using BenchmarkDotNet.Attributes;

namespace Bench;

/// <summary>
/// A whole headless frame with few or many animated characters. The cost for each should be the same.
/// </summary>
[MemoryDiagnoser]
public class AnimatedCrowd : AnimationBench
{
    [Params(0, 10, 1000)]
    public int Characters { get; set; }

    protected override void Prepare()
    {
        for (int i = 0; i < Characters; i++)
            NewCharacter().Play("Walk", 0, (float)i / Characters);
    }

    [Benchmark]
    public void Frame() => Host.Step();
}
