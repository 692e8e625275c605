/// <summary>Shortcuts on every component.</summary>
public static class ComponentExtensions
{
    /// <summary>The rectangle of the component's object, if it has one.</summary>
    public static RectNode? rectTransform(this Component component) => component.Node as RectNode;
}
