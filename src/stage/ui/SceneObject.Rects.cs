namespace Stage;

public sealed partial class SceneObject
{
    /// <summary>Creates an object outside every scene, as templates are.</summary>
    public static SceneObject Detached(string name, bool rect = false) =>
        new(name, rect ? new RectNode() : new SceneNode());

    /// <summary>Replaces the plain node with a rectangle, keeping placement, parent and children.</summary>
    public RectNode UseRectNode() => (RectNode)UseNode(typeof(RectNode));
}
