using Stage;
using Stage.UI;
using Stage.UIEvents;

namespace Tests;

/// <summary>A headless overlay canvas of 1280 × 720 units, and an event system that tests feed with pointers.</summary>
public abstract class UiTest : HostTest
{
    protected readonly Canvas Canvas;
    protected readonly EventSystem Events;

    protected UiTest()
    {
        SceneObject root = new("canvas", typeof(RectNode));
        Canvas = root.AddComponent<Canvas>();
        root.AddComponent<GraphicRaycaster>();
        Events = new SceneObject("events").AddComponent<EventSystem>();
    }

    protected InputModule Pointers => Events.CurrentInputModule!;

    /// <summary>A rectangle by its lower left corner and size, measured from the parent's lower left corner.</summary>
    protected SceneObject Box(string name, SceneObject? parent, float x, float y, float width, float height)
    {
        SceneObject o = new(name, typeof(RectNode));
        RectNode rect = (RectNode)o.Node;
        rect.SetParent((parent != null ? parent : Canvas.Owner).Node, false);
        rect.SetInsetAndSizeFromParentEdge(RectNode.Edge.Left, x, width);
        rect.SetInsetAndSizeFromParentEdge(RectNode.Edge.Bottom, y, height);
        return o;
    }

    protected T Box<T>(string name, SceneObject? parent, float x, float y, float width, float height)
        where T : Component => Box(name, parent, x, y, width, height).AddComponent<T>();

    protected void Tap(float x, float y)
    {
        Pointers.Press(0, new(x, y));
        Pointers.Release(0, new(x, y));
    }

    protected internal static Rect WorldRect(SceneObject o)
    {
        Vector3[] corners = new Vector3[4];
        ((RectNode)o.Node).GetWorldCorners(corners);
        return Rect.MinMax(corners[0].X, corners[0].Y, corners[2].X, corners[2].Y);
    }
}
