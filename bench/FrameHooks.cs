using BenchmarkDotNet.Attributes;
using Stage;

namespace Bench;

/// <summary>
/// A whole frame with 10,000 components of two classes that have a per-frame hook, against a plain loop of virtual
/// calls over the same objects.
/// </summary>
[MemoryDiagnoser]
public class FrameHooks : HeadlessBench
{
    private abstract class Counter : ScriptComponent
    {
        public int Count;
        public abstract void Tick();
    }

    private sealed class Up : Counter
    {
        public override void Tick() => Count++;

        protected override void EachFrame() => Count++;
    }

    private sealed class Down : Counter
    {
        public override void Tick() => Count--;

        protected override void EachFrame() => Count--;
    }

    private Counter[] counters = [];

    protected override void Prepare() =>
        counters = [
            .. Enumerable
                .Range(0, 10_000)
                .Select(i => (Counter)new SceneObject().AddComponent(i % 2 == 0 ? typeof(Up) : typeof(Down))),
        ];

    [Benchmark(Baseline = true)]
    public void PlainLoop()
    {
        foreach (Counter counter in counters)
            counter.Tick();
    }

    [Benchmark]
    public void Frame() => Host.Step();
}
