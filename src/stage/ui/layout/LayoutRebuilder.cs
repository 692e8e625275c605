namespace Stage.UI;

/// <summary>Schedules layout rebuilds, or runs them immediately.</summary>
public sealed class LayoutRebuilder
{
    /// <summary>Queues the outermost layout that contains this rectangle for a rebuild before the next draw.</summary>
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
            StageHost.Current.Ui.Layouts.Add(root, rect);
    }

    /// <summary>Runs the layouts of this rectangle and below, now.</summary>
    public static void ForceRebuildImmediate(RectNode rect) => StageHost.Current.Ui.Layouts.Settle(rect);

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
