/*
 * Measures opening and scrolling a recycling list at two lengths, with equal or individual cell
 * sizes. Prepare makes the canvas, items and cell template that all lists share, and builds the
 * one list that Scrolled_frame moves. Open builds another beside it and destroys it again within
 * the measured time, so that lists do not pile up between calls.
 */
using BenchmarkDotNet.Attributes;
using Stage;
using Stage.UI;
using VQ.UI;

namespace Bench;

/// <summary>
/// A recycling list of 100,000 items against one of 100. Opening is building it, giving it its items and showing the
/// first page; a scrolled frame brings new lines into view. Neither should tell the long list from the short one, but
/// for the items being handed over.
/// </summary>
[MemoryDiagnoser]
public class LongList : HeadlessBench
{
    private SceneObject canvas = null!;
    private RecyclingListView scrolled = null!;
    private object?[] items = [];
    private SceneObject template = null!;
    private float way;

    [Params(100, 100_000)]
    public int Items { get; set; }

    /// <summary>
    /// Chooses the list class in Build: with sizes, each item also gets its own height.
    /// </summary>
    [Params(false, true)]
    public bool Sizes { get; set; }

    protected override void Prepare()
    {
        canvas = new SceneObject("canvas", typeof(RectNode), typeof(Canvas));
        items = [.. Enumerable.Range(0, Items).Select(i => (object)$"{i}")];
        template = SceneObject.Detached("cell", true);
        ((RectNode)template.Node).SizeDelta = new(300, 100);
        template.AddComponent<VQ_UIListViewCell>();
        template.AddComponent<Image>();
        scrolled = Build();
        // Lets the first page finish, so that scrolling starts from a settled list.
        for (int i = 0; i < 20; i++)
            Host.Step();
    }

    private static RectNode Box(SceneNode parent, float height)
    {
        SceneObject box = new("box", typeof(RectNode));
        box.Node.SetParent(parent, false);
        ((RectNode)box.Node).SizeDelta = new(300, height);
        return (RectNode)box.Node;
    }

    private RecyclingListView Build()
    {
        // The boxes are nested as list, viewport and content, and the scroll view sits on the
        // outermost.
        RectNode list = Box(canvas.Node, 1000);
        RectNode viewport = Box(list, 1000);
        RectNode content = Box(viewport, 1000);
        ScrollView view = list.Owner.AddComponent<ScrollView>();
        view.Content = content;
        view.Viewport = viewport;
        view.Horizontal = false;
        view.Movement = ScrollView.MovementType.Clamped;
        RecyclingListView made = Sizes
            ? list.Owner.AddComponent<VQ_UIListViewLoopX>()
            : list.Owner.AddComponent<VQ_UIListViewLoop>();
        (made.mGridContent, made.mCellPrefab) = (content.Owner, template);
        // Sizes are added before the items are handed over. Heights run from 60 to 140 and start
        // again at every ninth item, averaging 100, the height of the template.
        if (made is VQ_UIListViewLoopX sized)
            for (int i = 0; i < Items; i++)
                sized.AddDataSize(new(300, 60 + i % 9 * 10));
        made.UpdateAllDatas(items);
        return made;
    }

    [Benchmark]
    public void Open()
    {
        RecyclingListView list = Build();
        Host.Step();
        Host.Step();
        StageObject.DestroyNow(list.Owner);
    }

    [Benchmark]
    public void Scrolled_frame()
    {
        RectNode content = scrolled.ScrollRect!.Content!;
        // Moves two and a half average cells a frame and returns to 0 after 4750. Even 100 items
        // are about 10,000 high, so the short list never reaches its end.
        way = (way + 250f) % 5000f;
        content.AnchoredPosition = new(0f, way);
        Host.Step();
    }
}
