namespace Stage.Animation;

/// <summary>Finds out whether any renderer below an object was seen by a camera in the last frame.</summary>
internal sealed class VisibilityCheck
{
    /// <summary>
    /// While nothing is visible, the renderers are collected again after this many checks, to find new parts.
    /// </summary>
    private const int RefreshInterval = 16;

    private readonly List<Renderer> renderers = [];
    private int checksUntilRefresh;

    /// <summary>An object without renderers counts as visible, and so does everything in a headless host.</summary>
    public bool IsVisible(SceneObject owner)
    {
        if (StageHost.Current.Options.Headless || AnyVisible())
            return true;
        if (checksUntilRefresh-- <= 0)
        {
            checksUntilRefresh = RefreshInterval;
            renderers.Clear();
            owner.CollectInChildren(renderers, true);
        }
        return renderers.Count == 0 || AnyVisible();
    }

    private bool AnyVisible() => renderers.Exists(static renderer => renderer.IsVisible);
}
