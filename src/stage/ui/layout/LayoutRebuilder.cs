namespace Stage.UI;

/// <summary>Has layouts run again, once a frame or at once.</summary>
public static class LayoutRebuilder
{
    /// <summary>The outermost layout that this rectangle is part of runs before the next drawing.</summary>
    public static void MarkForRebuild(RectNode? rect)
    {
        if (rect == null || !StageHost.IsRunning)
            return;
        RectNode root = rect;
        for (
            RectNode? above = rect.Parent as RectNode;
            above != null && Has<LayoutGroup>(above);
            above = above.Parent as RectNode
        )
            root = above;
        if (!ReferenceEquals(root, rect) || Has<ILayoutController>(rect))
            StageHost.Current.Ui.Layouts.Add(root);
    }

    /// <summary>Runs the layouts of this rectangle and below, now.</summary>
    public static void ForceRebuildImmediate(RectNode rect) => LayoutQueue.Rebuild(rect);

    private static bool Has<T>(RectNode rect)
        where T : class
    {
        IReadOnlyList<Component> components = rect.Owner.Components;
        for (int i = 0; i < components.Count; i++)
            if (components[i] is T and not Behaviour { IsActiveAndEnabled: false })
                return true;
        return false;
    }
}
