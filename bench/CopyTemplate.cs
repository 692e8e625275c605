using BenchmarkDotNet.Attributes;
using Stage;
using Stage.UI;

namespace Bench;

/// <summary>A copy of a window of 100 objects with two components each, and its destruction.</summary>
[MemoryDiagnoser]
public class CopyTemplate
{
    private string folder = "";
    private StageHost host = null!;
    private SceneObject template = null!;

    [GlobalSetup]
    public void Start()
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        host = new StageHost(new HostOptions(folder, Path.Combine(folder, "data")) { Step = 0.02f });
        template = new SceneObject("window", typeof(RectNode));
        for (int i = 1; i < 100; i++)
        {
            SceneObject child = new($"part {i}", typeof(RectNode), typeof(Image), typeof(Button));
            child.GetComponent<Button>()!.TargetGraphic = child.GetComponent<Image>();
            child.Node.SetParent(template.Node, false);
        }
        template.SetActive(false);
    }

    [Benchmark] public void Copy() => StageObject.DestroyNow(StageObject.Instantiate(template));

    [GlobalCleanup]
    public void End()
    {
        host.Dispose();
        Directory.Delete(folder, true);
    }
}
