using BenchmarkDotNet.Attributes;
using Stage;
using Stage.UI;

namespace Bench;

/// <summary>
/// A copy of a window of 100 objects with two components each, against code that builds the same; each with its
/// destruction.
/// </summary>
[MemoryDiagnoser]
public class CopyTemplate : HeadlessBench
{
    private SceneObject template = null!;

    protected override void Prepare() => template = Build();

    private static SceneObject Build()
    {
        SceneObject window = new("window", typeof(RectNode));
        window.SetActive(false);
        for (int i = 1; i < 100; i++)
        {
            SceneObject part = new("part", typeof(RectNode));
            part.Node.SetParent(window.Node, false);
            Image image = part.AddComponent<Image>();
            part.AddComponent<Button>().TargetGraphic = image;
        }
        return window;
    }

    [Benchmark(Baseline = true)]
    public void BuildByHand() => StageObject.DestroyNow(Build());

    [Benchmark]
    public void Copy() => StageObject.DestroyNow(StageObject.Instantiate(template));
}
