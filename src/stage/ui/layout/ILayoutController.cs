namespace Stage.UI;

/// <summary>Sets the rectangles of its children, or its own. Widths are set before heights are measured.</summary>
public interface ILayoutController
{
    void LayoutHorizontal();
    void LayoutVertical();
}

/// <summary>A controller that sets its own rectangle. It runs before the controllers that set children.</summary>
public interface ILayoutSelfController : ILayoutController;
