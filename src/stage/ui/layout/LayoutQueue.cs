namespace Stage.UI;

/// <summary>The layouts that wait for the next drawing.</summary>
internal sealed class LayoutQueue
{
    /// <summary>
    /// A layout may change what another one stands on; but two that never agree must not hold the frame.
    /// </summary>
    private const int MostRounds = 8;

    private readonly HashSet<RectNode> waiting = new(ReferenceEqualityComparer.Instance);
    private bool isRunning;

    public void Add(RectNode root) => waiting.Add(root);

    public void Run()
    {
        if (isRunning)
            return;
        isRunning = true;
        for (int round = 0; waiting.Count > 0 && round < MostRounds; round++)
        {
            RectNode[] due = [.. waiting.Where(r => r != null).OrderBy(Depth)];
            waiting.Clear();
            foreach (RectNode root in due)
                if (root != null && root.Owner.ActiveInHierarchy)
                    Rebuild(root);
        }
        isRunning = false;
    }

    private static int Depth(SceneNode node)
    {
        int depth = 0;
        for (SceneNode? above = node.Parent; above != null; above = above.Parent)
            depth++;
        return depth;
    }

    public static void Rebuild(RectNode root)
    {
        Measure(root, 0);
        Control(root, 0);
        Measure(root, 1);
        Control(root, 1);
    }

    private static void Measure(RectNode rect, int axis)
    {
        if (!rect.Owner.ActiveInHierarchy)
            return;
        Component[]? components = Acting<ILayoutElement>(rect);
        if (components is null && !rect.Owner.Components.Any(c => c is ILayoutController))
            return;
        for (int i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectNode child)
                Measure(child, axis);
        foreach (Component component in components ?? [])
            Guarded(
                component,
                axis == 0
                    ? static c => ((ILayoutElement)c).MeasureHorizontal()
                    : static c => ((ILayoutElement)c).MeasureVertical()
            );
    }

    private static void Control(RectNode rect, int axis)
    {
        if (!rect.Owner.ActiveInHierarchy || Acting<ILayoutController>(rect) is not { } components)
            return;
        Action<Component> apply =
            axis == 0
                ? static c => ((ILayoutController)c).LayoutHorizontal()
                : static c => ((ILayoutController)c).LayoutVertical();
        foreach (Component component in components)
            if (component is ILayoutSelfController)
                Guarded(component, apply);
        foreach (Component component in components)
            if (component is not ILayoutSelfController)
                Guarded(component, apply);
        for (int i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectNode child)
                Control(child, axis);
    }

    private static Component[]? Acting<T>(RectNode rect)
    {
        List<Component>? found = null;
        foreach (Component component in rect.Owner.Components)
            if (component is T and not Behaviour { IsActiveAndEnabled: false })
                (found ??= []).Add(component);
        return found?.ToArray();
    }

    private static void Guarded(Component component, Action<Component> call)
    {
        try
        {
            call(component);
        }
        catch (Exception error)
        {
            DebugLog.Exception(error, component);
        }
    }
}
