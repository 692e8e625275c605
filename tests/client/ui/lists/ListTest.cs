using Stage;
using Stage.UI;
using Stage.UIEvents;
using VQ.UI;

namespace Client.Tests;

/// <summary>A canvas of 1280 × 720 units on which tests build scroll views.</summary>
public abstract class ListTest : HostTest
{
    private readonly SceneObject canvas;
    protected readonly EventSystem Events;
    protected readonly List<string> Heard = [];

    protected ListTest()
    {
        canvas = new SceneObject("canvas", typeof(RectNode), typeof(Canvas), typeof(GraphicRaycaster));
        Events = new SceneObject("events").AddComponent<EventSystem>();
    }

    protected static SceneObject Box(string name, SceneNode? parent, float width, float height)
    {
        SceneObject box = new(name, typeof(RectNode));
        box.Node.SetParent(parent, false);
        ((RectNode)box.Node).SizeDelta = new(width, height);
        return box;
    }

    /// <summary>
    /// A scroll view in the middle of the canvas, with a viewport as large and a content of the same size at its start.
    /// </summary>
    protected ScrollView Scroller(float width, float height, bool horizontal = false)
    {
        SceneObject list = Box("list", canvas.Node, width, height);
        RectNode viewport = (RectNode)Box("viewport", list.Node, 0, 0).Node;
        RectNode content = (RectNode)Box("content", viewport, width, height).Node;
        (viewport.AnchorMin, viewport.AnchorMax) = (Vector2.Zero, Vector2.One);
        content.AnchorMin = content.AnchorMax = content.Pivot = horizontal ? new(0f, 0.5f) : new(0.5f, 1f);
        content.AnchoredPosition = Vector2.Zero;
        list.AddComponent<VQ_TransparentMaskableGraphic>(); // takes the touches
        ScrollView view = list.AddComponent<ScrollView>();
        view.Viewport = viewport;
        view.Content = content;
        view.Horizontal = horizontal;
        view.Vertical = !horizontal;
        view.Movement = ScrollView.MovementType.Clamped;
        return view;
    }

    protected T List<T>(float width, float height, Vector2 cell, bool horizontal = false)
        where T : VQ_ListViewBase
    {
        ScrollView view = Scroller(width, height, horizontal);
        SceneObject template = SceneObject.Detached("cell", true);
        ((RectNode)template.Node).SizeDelta = cell;
        template.AddComponent<VQ_UIListViewCell>();
        T list = view.Owner.AddComponent<T>();
        (list.mCellPrefab, list.mGridContent) = (template, view.Content!.Owner);
        return list;
    }

    /// <summary>Records the list's events.</summary>
    protected void Listen(VQ_UIListView list)
    {
        list.onInit += (_, _, data, index) => Heard.Add($"init {index} {data}");
        list.onCellCreated += _ => Heard.Add("created");
        list.onClick += (_, _, _, _, data) => Heard.Add($"click {data}");
        list.onClickEnd += (_, _, _, _, data) => Heard.Add($"click end {data}");
        list.onSelected += (_, _, data) => Heard.Add($"selected {data}");
        list.onDeselected += (_, _, data) => Heard.Add($"deselected {data}");
        list.onSelectionChanged += _ => Heard.Add("selection");
    }

    protected string[] Told()
    {
        string[] told = [.. Heard];
        Heard.Clear();
        return told;
    }

    protected PointerEventData Pointer(float x = 0f, float y = 0f) => new(Events) { Position = new(x, y) };

    protected void Click(VQ_UIListViewCell? cell) => cell!.OnPointerClick(Pointer());

    /// <summary>A drag from the middle of the canvas.</summary>
    protected void Drag(float x, float y, int frames = 5)
    {
        Vector2 at = new(640, 360);
        Events.CurrentInputModule!.Press(0, at);
        for (int i = 0; i < frames; i++)
        {
            at += new Vector2(x, y) / frames;
            Events.CurrentInputModule.Move(0, at);
            Frames(1);
        }
        Events.CurrentInputModule.Release(0, at);
    }
}
