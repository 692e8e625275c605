/// <summary>
/// Looks through a model as it is while it is shown. A character is often dressed while it is hidden, and what it will
/// show later has to be found then too.
/// </summary>
internal static class ShownModel
{
    /// <summary>The node and those below it, depth first, without branches that are switched off themselves.</summary>
    public static IEnumerable<SceneNode> ShownNodes(this SceneNode model) =>
        model.Children.Where(child => child.Owner.ActiveSelf).SelectMany(ShownNodes).Prepend(model);

    /// <summary>The components on <see cref="ShownNodes"/>.</summary>
    public static IEnumerable<T> ShownComponents<T>(this SceneNode model)
        where T : Component => model.ShownNodes().SelectMany(node => node.Owner.GetComponents<T>());
}
