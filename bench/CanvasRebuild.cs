using BenchmarkDotNet.Attributes;
using Stage;
using Stage.UI;

namespace Bench;

/// <summary>
/// What a canvas of 2,000 images and texts costs a frame. Unchanged it should cost under a twentieth of its full
/// rebuild, with one text changed under a tenth.
/// </summary>
public class CanvasRebuild : HeadlessBench
{
    private readonly Graphic[] graphics = new Graphic[2000];
    private int frame;

    /// <summary>As in a list: a rectangle mask has to look at every graphic.</summary>
    [Params(false, true)]
    public bool Masked { get; set; }

    protected override void Prepare()
    {
        SceneObject root = new("canvas", typeof(RectNode));
        root.AddComponent<Canvas>();
        if (Masked)
            root.AddComponent<RectMask>();
        for (int i = 0; i < graphics.Length; i++)
        {
            SceneObject o = new($"{i}", typeof(RectNode));
            o.Node.SetParent(root.Node, false);
            ((RectNode)o.Node).AnchoredPosition = new(i / 2 % 40 * 30 - 600, i / 80 * 28 - 350);
            graphics[i] = i % 2 == 0 ? o.AddComponent<Image>() : o.AddComponent<Text>();
            ((RectNode)o.Node).SizeDelta = new(150, 26);
            if (graphics[i] is Text text)
                (text.Font, text.TextValue) = (Font.Default, $"Item 0 number {i}");
        }
    }

    [Benchmark(Baseline = true)]
    public void Everything_is_new()
    {
        frame++;
        foreach (Graphic graphic in graphics)
        {
            graphic.SetAllDirty();
            if (graphic is Text text)
                text.TextValue = $"Item {frame % 10} number {graphic.InstanceId}";
        }
        Host.Step();
    }

    [Benchmark]
    public void Nothing_changed() => Host.Step();

    [Benchmark]
    public void One_text_changed()
    {
        ((Text)graphics[1001]).TextValue = frame++ % 2 == 0 ? "Item 1" : "Item 1 with more words";
        Host.Step();
    }
}
