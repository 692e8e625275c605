namespace Stage.UI;

/// <summary>Sets the rectangles of its children, or its own. Widths are set before heights are measured.</summary>
public interface ILayoutController
{
    void LayoutHorizontal();
    void LayoutVertical();
}

/// <summary>Sets its own rectangle; it runs before what sets the children.</summary>
public interface ILayoutSelfController : ILayoutController;
